#pragma once

#include "core/GlobalConfiguration.h"
#include "support/OnTheMap.h"

struct Device {
    int width, height;
    std::string language = "";  // if it isn't left as it is
    std::string Name() const { return std::to_string(width) + "x" + std::to_string(height) + language; }
};
inline void PrintTo(const Device& device, std::ostream* out) { *out << device.Name(); }

// For a walk through the screens that is made sideways, upright, on a long phone, on a tablet, and in every language:
//
//   class Shops : public OnEveryDevice {};
//   ON_EVERY_DEVICE(Shops);
//   TEST_P(Shops, …) { …; See("forge"); }
class OnEveryDevice : public OnTheMap, public testing::WithParamInterface<Device> {
protected:
    OnEveryDevice() {
        engine::Screen::Current().Resize(GetParam().width, GetParam().height);
        if (!GetParam().language.empty()) GlobalConfiguration::SetLocalization(GetParam().language);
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

inline const Device everyDevice[] = {{1280, 720},
                                     {720, 1280},
                                     {2340, 1080},
                                     {1024, 768},
                                     {720, 1280, "Korean"},
                                     {720, 1280, "Japanese"},
                                     {1280, 720, "ChineseSimplified"},
                                     {720, 1280, "ChineseTraditional"},
                                     {1280, 720, "Spanish"}};

#define ON_EVERY_DEVICE(Fixture)                                          \
    INSTANTIATE_TEST_SUITE_P(On, Fixture, testing::ValuesIn(everyDevice), \
                             [](const auto& info) { return info.param.Name(); })
