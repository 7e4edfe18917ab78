#pragma once

// What the player of this device has chosen, as last read. Whoever stores another value calls UpdatePrefs.
class PlayerSettings {
public:
    static PlayerSettings& Instance();
    PlayerSettings() { UpdatePrefs(); }

    void UpdatePrefs();
    int ControlType() const { return _controlType; }        // 0 smart, 1 classic
    float MoveThreshold() const { return _moveThreshold; }  // how far a finger must drag to start a walk
    float ControlScale() const { return _controlScale; }    // the size of the buttons on the screen
    int GraphicQuality() const { return _graphicQuality; }  // 0 is the lowest
    int RotationType() const { return _rotationType; }      // 0 as held, 1 upright, 2 sideways
    bool ShowHDR() const { return _showHDR; }
    bool ShowBlockGrid() const { return _showBlockGrid; }
    bool ShowChatting() const { return _showChatting; }
    bool ClearMinimapAlways() const { return _clearMinimapAlways; }
    float SoundVolume() const { return _soundVolume; }  // 0 to 1
    float BGMVolume() const { return _bgmVolume; }
    bool IsAgreeChatPolicy() const;
    void AgreeChatPolicy();

    // How the hero moves.
    float RotationTime() const { return 0; }
    float WalkSpeed() const { return 1.2f; }
    float RunSpeed() const { return 1.7f; }

private:
    int _controlType = 0, _graphicQuality = 0, _rotationType = 0;
    float _moveThreshold = 0, _controlScale = 0, _soundVolume = 0, _bgmVolume = 0;
    bool _showHDR = false, _showBlockGrid = false, _showChatting = false, _clearMinimapAlways = false;
};
