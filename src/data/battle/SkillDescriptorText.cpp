/*
 * Writes the coloured description of a skill by replacing placeholders in its localized text.
 * GetSkillDesc splits the text into words, ShowWord splits a word with '@' into pieces at '_', and
 * ShowPiece matches each piece against KEYS. The pieces of a word share one Subject: some move it
 * to another skill, target, abnormality or effect and show nothing, others print a number of what
 * is currently chosen. Their order within the word therefore matters.
 */
#include <cmath>

#include "data/battle/AbnormalityDescriptor.h"
#include "data/battle/SkillAreaDescriptor.h"
#include "data/battle/SkillDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "engine/files/Localization.h"

namespace {

std::string Colored(std::string_view color, std::string_view text) {
    // "[-]" ends the colour, so every coloured number closes what it opened.
    return std::string(color) + std::string(text) + "[-]";
}
std::string Number(int number) { return Colored("[7796E7]", std::to_string(number)); }
std::string Percent(int number) { return Colored("[7796E7]", std::to_string(number) + "%"); }

// 1.05 is stored as a little less, and shows 105 all the same.
int WholePercent(float value) { return static_cast<int>(value * 100 + std::copysign(0.001f, value)); }
// With the default rounding mode 2.5 gives 2 and 3.5 gives 4.
int HalfToEven(float value) { return static_cast<int>(std::lrint(value)); }

// What a placeholder speaks of. Its pieces choose this in turn, or show a number of it.
struct Subject {
    // Must stay the first member, because the initializer of target reads it. Moving on to another
    // skill later leaves target as it was until a "target" piece chooses again.
    const SkillDescriptor* skill;
    const TargetData* target = skill->_targeting.empty() ? nullptr : &skill->_targeting.front();
    const AbnormalityDescriptor* abnormality = nullptr;
    const AbnormalEffectDescriptor* effect = nullptr;
};

void FollowSkills(Subject& subject, int number) {
    const int first = subject.skill->_id;
    // Number 1 stays at the skill itself, and 3 follows two links. A broken chain is logged with
    // the id of the starting skill, and the last skill found remains the subject.
    for (int i = 1; i < number; ++i) {
        const SkillDescriptor* next = TableManager::Instance().FindSkill(subject.skill->_nextSkill);
        if (!next) return engine::log::Error("next skill not found!! skillId=" + std::to_string(first));
        subject.skill = next;
    }
}

// The entry of that number, counted from 1.
template <class Entry>
const Entry* Pick(const std::vector<Entry>& entries, int number) {
    // Out of range gives null, which the callers treat differently: "target" keeps its earlier
    // choice, while "ef" clears the effect.
    return number >= 1 && number <= static_cast<int>(entries.size()) ? &entries[number - 1] : nullptr;
}

std::string EffectValue(const Subject& subject) {
    if (!subject.effect || !subject.abnormality) return "";
    const std::string color = SkillDescriptor::GetAbnormalityColor(*subject.abnormality);
    const float value = subject.effect->_value;
    if (subject.effect->_method != MethodType::RATIO) return Colored(color, std::to_string(HalfToEven(value)));
    // A ratio is shown as the reduction it causes: 0.8 gives 20%.
    return Colored(color, std::to_string(HalfToEven((1 - value) * 100)) + "%");
}

// A piece is what the first of these says whose key is in it.
struct Key {
    // Searched for anywhere in the part before the ';', with case respected.
    std::string_view name;
    // What is shown, empty when there is nothing to show. The number is the one behind the ';'.
    std::string (*show)(Subject& subject, int number);
    bool alone = false;  // without the rest of the piece
};

// The first match wins, so a longer key must precede one that it contains: "abnormalProb" before
// "abnormal", and the "efM..." and "efDir..." keys before "ef".
constexpr Key KEYS[] = {
    {"@skill", [](Subject& s, int number) { return FollowSkills(s, number), std::string(); }},
    {"target",
     [](Subject& s, int number) {
         if (const TargetData* target = Pick(s.skill->_targeting, number)) s.target = target;
         return std::string();
     }},
    {"atk", [](Subject& s, int) { return s.target ? Percent(WholePercent(s.target->_atk)) : ""; }},
    {"abnormalProb", [](Subject& s, int) { return s.target ? Percent(WholePercent(s.target->_efAbnormalProb)) : ""; }},
    {"abnormal",
     [](Subject& s, int) {
         if (s.target) s.abnormality = TableManager::Instance().FindAbnormality(s.target->_efAbnormalId);
         return std::string();
     }},
    {"turn", [](Subject& s, int) { return s.abnormality ? Number(s.abnormality->_turn) : ""; }},
    {"level", [](Subject& s, int) { return s.abnormality ? Number(s.abnormality->_level) : ""; }},
    {"efMinAdjAtk", [](Subject& s, int) { return s.target ? Percent(HalfToEven(s.target->_efMinAdjAtk * 100)) : ""; },
     true},
    {"efMaxAdjAtk", [](Subject& s, int) { return s.target ? Percent(HalfToEven(s.target->_efMaxAdjAtk * 100)) : ""; },
     true},
    {"efMoveBalanceLv", [](Subject& s, int) { return s.target ? Number(s.target->_efMoveBalanceLv) : ""; }, true},
    {"efDirBalanceLv", [](Subject& s, int) { return s.target ? Number(s.target->_efDirBalanceLv) : ""; }, true},
    {"ef",
     [](Subject& s, int number) {
         if (s.abnormality) s.effect = Pick(s.abnormality->_effectDescList, number);
         return std::string();
     }},
    {"value", [](Subject& s, int) { return EffectValue(s); }},
};

std::string ShowPiece(Subject& subject, std::string_view piece) {
    const auto parts = StringHelper::Split(piece, ";");
    // Without a number this stays 0, which Pick rejects and FollowSkills takes as no step at all.
    int number = 0;
    if (parts.size() > 1) engine::ReadNumber(parts[1], number);
    for (const Key& key : KEYS) {
        if (parts[0].find(key.name) == std::string_view::npos) continue;
        if (key.name == "ef" && parts.size() == 1) continue;  // without a number it is a part of another word
        const std::string shown = key.show(subject, number);
        // An empty result means that the piece only made a choice, so the piece disappears from
        // the text.
        if (shown.empty() || key.alone) return shown;
        // Just the key is replaced and its surroundings stay: with an attack of 1.5, "atk,"
        // becomes a coloured 150% followed by the comma.
        return std::string(piece).replace(piece.find(key.name), key.name.size(), shown);
    }
    return "";
}

std::string ShowWord(const SkillDescriptor& skill, std::string_view word) {
    if (word.find('@') == std::string_view::npos) return std::string(word);
    // Each word starts afresh from the described skill and its first target. In "@target;2_atk"
    // the first piece selects the second entry and the next prints its attack; the '_' itself is
    // dropped.
    Subject subject{&skill};
    std::string text;
    for (const std::string_view piece : StringHelper::Split(word, "_")) text += ShowPiece(subject, piece);
    return text;
}

}  // namespace

std::string SkillDescriptor::GetSkillDesc() const {
    std::string text = "[DEDEDE]";
    const std::string description = engine::Localized("pcSkill_dec_" + std::to_string(_desNo));
    for (const std::string_view word : StringHelper::Split(description, " ")) text += ShowWord(*this, word) + " ";
    // Turns the space behind the last word into a line break, so that the lengths below start on
    // their own line.
    text.back() = '\n';
    // Without a known set GetTargetAreaDistance would give 0, so no length is written at all.
    if (TableManager::Instance().SkillAreaData().Has(_area._targetAreaSetId)) {
        const std::string distance = " " + Number(GetTargetAreaDistance());
        if (_move) text += engine::Localized("MOVE_LENGTH") + distance;
        if (_projectile) text += engine::Localized("PROJECTILE_LENGTH") + distance;
    }
    return text + "[-]";
}

std::string SkillDescriptor::GetAbnormalityColor(const AbnormalityDescriptor& abnormality) {
    // The colour for positive ones equals that of ordinary numbers in Number and Percent.
    return abnormality._isPositive ? "[7796E7]" : "[A02E2E]";
}
