#pragma once

#include <future>
#include <string>
#include <string_view>

#include "engine/base/Enum.h"

namespace engine {

ENUM(SystemLanguage, int, English, Korean, Japanese, Chinese, ChineseSimplified, ChineseTraditional, Spanish, Thai,
     Vietnamese, Indonesian, Other)

// What the device tells of itself and does for the game.
namespace platform {

std::string DeviceId();  // stays the same from run to run
std::string DeviceModel();
std::string SystemName();
SystemLanguage Language();

// Opens a web page or the mail composer (http, https and mailto only). False comes when the address or the device
// won't do; an answer may take as long as the browser runs.
std::future<bool> OpenAddress(std::string address);

}  // namespace platform

}  // namespace engine
