#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/Xml.h"

// Typed attributes of the elements that table records are read from. What is missing, empty or no such value gives the
// default; enums are read with StringHelper::StringToEnum.
class XMLHelper {
public:
    static bool ParseBool(const XmlElement& element, const char* name, bool fallback = false);
    static int ParseInt(const XmlElement& element, const char* name, int fallback = 0);
    static float ParseFloat(const XmlElement& element, const char* name, float fallback = 0);
    static std::string ParseString(const XmlElement& element, const char* name, std::string_view fallback = "");

    // "255,128,0"; false, and the colour as it was, when these aren't three parts. One beyond 0 to 255 is a DataError.
    static bool ParseColor(const XmlElement& element, const char* name, Color32& color);

    // Parts that are no numbers are logged and left out.
    static std::vector<int> ParseIntList(const XmlElement& element, const char* name, char delimiter);
    static std::vector<float> ParseFloatList(const XmlElement& element, const char* name, char delimiter);
    static std::vector<std::string> ParseStringList(const XmlElement& element, const char* name, char delimiter);
};
