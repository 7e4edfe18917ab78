// What most files include: compiled once, so that the rest builds fast. Files still name what they use.
#pragma once

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <deque>
#include <filesystem>
#include <fstream>
#include <functional>
#include <map>
#include <memory>
#include <nlohmann/json.hpp>
#include <optional>
#include <pugixml.hpp>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/Clock.h"
#include "engine/Runtime.h"
#include "engine/base/Enum.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Math.h"
#include "engine/scene/Object.h"
#include "engine/scene/Scene.h"
