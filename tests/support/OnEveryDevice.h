#pragma once

#include "support/OnTheMap.h"

struct Device {
    int width, height;
    std::string Name() const { return std::to_string(width) + "x" + std::to_string(height); }
};
inline void PrintTo(const Device& device, std::ostream* out) { *out << device.Name(); }

// For a walk through the screens that is made sideways, upright, on a long phone and on a tablet:
//
//   class Shops : public OnEveryDevice {};
//   ON_EVERY_DEVICE(Shops);
//   TEST_P(Shops, …) { …; See("forge"); }
class OnEveryDevice : public OnTheMap, public testing::WithParamInterface<Device> {
protected:
    OnEveryDevice() {
        HoldDevice(GetParam().width, GetParam().height);
        manager->UpdateRotationSettings(engine::Preferences::Current().GetInt("RotationType"), true);
        Pass(0.5f);
    }

    engine::Object& Screen() const {  // the popup on top, or else the scene's own
        return TopScreen() ? *TopScreen() : Ui(Place() + "UI(Clone)");
    }
    // All of it can be read and reached.
    void See(const std::string& name) {
        SCOPED_TRACE(name);
        ExpectClear(Screen());
        Picture(name);
    }
    void Picture(const std::string& name) {
        const std::string test = testing::UnitTest::GetInstance()->current_test_info()->name();
        Look(GetParam().Name() + "-" + test.substr(0, test.find('/')) + "-" + std::to_string(++_pictures) + "-" + name);
    }

private:
    int _pictures = 100;
};

#define ON_EVERY_DEVICE(Fixture)                                                                                   \
    INSTANTIATE_TEST_SUITE_P(                                                                                      \
        On, Fixture, testing::Values(Device{1280, 720}, Device{720, 1280}, Device{2340, 1080}, Device{1024, 768}), \
        [](const auto& info) { return info.param.Name(); })
