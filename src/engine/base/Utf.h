#pragma once

#include <string>
#include <string_view>

// Texts are UTF-8. Lengths and distances that a rule of the game counts are in 16-bit units.
namespace engine {

// Takes the first character off a text that isn't empty. What is no UTF-8 reads as U+FFFD.
char32_t TakeCharacter(std::string_view& text);
void AppendCharacter(std::string& text, char32_t character);
// Bytes from a file or a server as a text: whatever is no UTF-8 in them becomes U+FFFD.
std::string TextFrom(std::string_view bytes);

std::u16string ToUtf16(std::string_view text);
int Length16(std::string_view text);

}  // namespace engine
