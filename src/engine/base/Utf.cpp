/*
 * UTF-8 is decoded and encoded one character at a time. TakeCharacter is the only decoder; the
 * conversions and Length16 loop over it until the text is empty, so they all treat broken bytes
 * alike. Each call takes at least one byte, which is why those loops end.
 */
#include "engine/base/Utf.h"

#include <algorithm>

namespace engine {

char32_t TakeCharacter(std::string_view& text) {
    constexpr char32_t none = 0xFFFD;
    const auto take = [&] {
        const auto byte = static_cast<unsigned char>(text.front());
        text.remove_prefix(1);
        return byte;
    };
    const unsigned char lead = take();
    if (lead < 0x80) return lead;
    // 80 to BF can only continue a character, C0 and C1 would begin a needlessly long form, and
    // nothing valid starts above F4.
    if (lead < 0xC2 || lead > 0xF4) return none;

    const int more = lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : 3;
    // Keeps the lead byte's own bits. For E2 82 AC that is 2; the next bytes make it 0x82, then
    // 0x20AC.
    char32_t character = lead & (0x3F >> more);
    // The second byte is limited further: no longer form than needed, no half of a pair, nothing above U+10FFFF.
    unsigned char least = lead == 0xE0 ? 0xA0 : lead == 0xF0 ? 0x90 : 0x80;
    unsigned char most = lead == 0xED ? 0x9F : lead == 0xF4 ? 0x8F : 0xBF;
    for (int i = 0; i < more; ++i) {
        const unsigned char next = text.empty() ? 0 : static_cast<unsigned char>(text.front());
        // The byte that doesn't fit stays in the text and is read next: E2 followed by "A" gives
        // U+FFFD, then "A". A text that ends too early lands here as well, since 0 is below
        // `least`.
        if (next < least || next > most) return none;
        character = character << 6 | (take() & 0x3F);
        least = 0x80;
        most = 0xBF;
    }
    return character;
}

void AppendCharacter(std::string& text, char32_t c) {
    const auto add = [&](char32_t byte) { text += static_cast<char>(byte); };
    if (c < 0x80) return add(c);
    if (c < 0x800) {
        add(0xC0 | c >> 6);
    } else {
        if (c < 0x10000) {
            add(0xE0 | c >> 12);
        } else {
            add(0xF0 | c >> 18);
            add(0x80 | (c >> 12 & 0x3F));
        }
        add(0x80 | (c >> 6 & 0x3F));
    }
    add(0x80 | (c & 0x3F));
}

std::string TextFrom(std::string_view bytes) {
    // Most texts are plain English or a key, and need no second look.
    if (std::all_of(bytes.begin(), bytes.end(), [](char c) { return static_cast<signed char>(c) >= 0; }))
        return std::string(bytes);
    std::string text;
    text.reserve(bytes.size());
    while (!bytes.empty()) AppendCharacter(text, TakeCharacter(bytes));
    return text;
}

std::u16string ToUtf16(std::string_view text) {
    std::u16string units;
    units.reserve(text.size());
    while (!text.empty()) {
        const char32_t character = TakeCharacter(text);
        if (character < 0x10000) {
            units += static_cast<char16_t>(character);
        } else {
            // Beyond U+FFFF a character takes two units: U+1F600 leaves 0xF600, which splits into
            // D83D and DE00.
            units += static_cast<char16_t>(0xD800 + ((character - 0x10000) >> 10));
            units += static_cast<char16_t>(0xDC00 + ((character - 0x10000) & 0x3FF));
        }
    }
    return units;
}

int Length16(std::string_view text) {
    int units = 0;
    while (!text.empty()) units += TakeCharacter(text) < 0x10000 ? 1 : 2;
    return units;
}

}  // namespace engine
