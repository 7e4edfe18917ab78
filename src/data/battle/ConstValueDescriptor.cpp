/*
 * Reads the constants of the damage rules in two steps: the table's rows become a map from name to
 * text, then the constants are looked up in it by name and turned into numbers.
 */
#include "data/battle/ConstValueDescriptor.h"

#include "data/store/XmlTable.h"
#include "engine/base/Parse.h"

ConstValueDescriptor ConstValueDescriptor::Parse(std::string_view text) {
    // With the rows gathered first, their order doesn't matter, and names that aren't asked for
    // below do no harm.
    OrderedMap<std::string, std::string> texts;
    const XmlDocument document = ParseTable(text);
    for (const XmlElement& element : RecordXml(document->document_element()).Children()) {
        std::string name, value;
        RecordXml xml(element);
        xml("name", name, Must::Stand)("value", value, Must::Stand);
        texts.Add(name, value);
    }

    ConstValueDescriptor constants;
    // Stops the load instead of leaving a constant at 0, which would, for CriticalRateConst, make
    // every critical chance 0.
    const auto read = [&](const char* name, float& constant) {
        const std::string* value = texts.Find(name);
        if (!value) throw DataError(std::string("the constant ") + name + " is missing");
        if (!engine::ReadNumber(*value, constant)) {
            throw DataError(std::string("the constant ") + name + " can't be \"" + *value + '"');
        }
    };
    read("CriticalDamageRatio", constants._criticalDamageRatio);
    read("DefenseConst", constants._defenseConst);
    read("DefenseAdjust", constants._defenseAdjust);
    read("SideDamageRatio", constants._sideDamageRatio);
    read("BackDamageRatio", constants._backDamageRatio);
    read("AccuracyConst", constants._accuracyConst);
    read("DodgeConst", constants._dodgeConst);
    read("CriticalRateConst", constants._criticalRateConst);
    return constants;
}
