/*
 * Writes down facts about chosen records and later checks the loaded tables against them.
 * MakeValidationData picks records from the store and serializes their facts; CheckDataValidation
 * reads such a list from the validation asset, fetches the same records by id and compares. Both
 * walk the groups in the same order and nothing in the data says which group a record belongs to,
 * so a change to the groups, their counts or what they read calls for new validation data. The
 * tables must be loaded before either is called.
 */
#include "core/EngineHelper.h"
#include "core/ResourceManager.h"
#include "data/store/DescriptorBase.h"
#include "data/store/Tables.h"
#include "engine/base/Log.h"
#include "engine/files/Asset.h"

// A few records of nine tables, compared with what they were when the tables were made: tables that are from another
// build, or were tampered with, are noticed before the game begins.
struct TableManager::Validation {
    struct Facts {
        int set = 0, id = 0;  // where the record stands
        std::vector<int> numbers;
        std::vector<std::string> texts;
        float real = 0;

        // Serves for reading and for writing, so the order of these members is the format of the
        // validation data.
        void Fields(BinaryHelper& packed) { packed.Serialize(set, id, numbers, texts, real); }
        // The set and id aren't compared, because the check copies them from the expected record
        // to find the other one. The real number has a tolerance, the rest must be equal.
        bool Match(const Facts& other) const {
            return numbers == other.numbers && texts == other.texts && EngineHelper::IsEqual(real, other.real, 0.001f);
        }
    };

    struct Group {
        std::string_view dataName;
        int count;
        // Adds what is compared of a record, the group's first, second and so on. False when there is no such record.
        bool (*read)(const TableManager& store, int number, Facts& facts);
        // The records to choose from.
        std::vector<Facts> (*all)(const Tables& tables);
    };
    static const Group groups[];

    // Notes only the ids and leaves set at 0; the group's read function fills in the rest for the
    // records that are chosen.
    template <auto table>
    static std::vector<Facts> All(const Tables& tables) {
        std::vector<Facts> all;
        for (const auto& [id, record] : tables.*table) all.push_back({.id = id});
        return all;
    }
    // A skill in a set is found by set and id together, so both are noted.
    static std::vector<Facts> AllInSets(const Tables& tables) {
        std::vector<Facts> all;
        for (const auto& [set, skills] : tables._skillSetData)
            for (const SkillDescriptor& skill : skills) all.push_back({set, skill._id});
        return all;
    }

    static bool Unit(const TableManager& store, int number, Facts& facts) {
        const ActorDescriptor* unit = store.FindUnit(facts.id);
        if (!unit) return false;
        facts.numbers = {unit->_levelSetId};
        facts.texts = {unit->_prefab};
        // The name is compared for the group's first two records only: the one of pcData, and two
        // of the four of monsterData.
        if (number < 2) facts.texts.push_back(unit->_name);
        return true;
    }
    static bool Exp(const OrderedMap<int, int>& sets, Facts& facts) {
        const int* exp = sets.Find(facts.id);
        if (exp) facts.numbers = {*exp};
        return exp != nullptr;
    }
    static bool HeroExp(const TableManager& store, int, Facts& facts) { return Exp(store.ExpSets(), facts); }
    static bool AdventureExp(const TableManager& store, int, Facts& facts) { return Exp(store.AdvExpSets(), facts); }
    static bool Skill(const TableManager& store, int, Facts& facts) {
        // For pcSkillData the set is 0, as All leaves it; for monsterSkillData it comes from
        // AllInSets.
        const SkillDescriptor* skill = store.FindSkill(facts.id, facts.set);
        if (!skill) return false;
        facts.numbers = {static_cast<int>(skill->_skillType), skill->_coolTime};
        facts.texts = {skill->_iconName};
        return true;
    }
    static bool Equipment(const TableManager& store, int, Facts& facts) {
        const EquippableItemDescriptor* item = store.FindEquippableItem(facts.id);
        if (!item) return false;
        facts.numbers = {item->_descriptionNo,
                         static_cast<int>(item->_rarity),
                         static_cast<int>(item->_part),
                         item->_sellValue,
                         item->_atkMaxMax,
                         item->_defMax};
        return true;
    }
    static bool Passive(const TableManager& store, int, Facts& facts) {
        const PassiveDescriptor* passive = store.FindPassiveData(facts.id);
        if (!passive) return false;
        facts.numbers = {passive->_kind, static_cast<int>(passive->_type), static_cast<int>(passive->_method),
                         passive->_abnormality};
        facts.real = passive->_maxValue;
        return true;
    }
    static bool Decompose(const TableManager& store, int, Facts& facts) {
        const DecomposeDescriptor* decompose = store.FindDecomposeData(facts.id);
        if (!decompose) return false;
        facts.numbers = {decompose->_useGold, decompose->_rp};
        return true;
    }

    // The tables that are a single record: with one missing, the game would begin and then have no heroes, no places,
    // or no damage. Empty when all are there.
    static std::string_view Missing(const Tables& tables) {
        // A single record can't be looked up by id, so one member that a filled record has stands
        // for the whole.
        if (tables._constValue._defenseConst == 0) return "constValue";
        if (tables._initData._heroes.empty()) return "initData";
        if (tables._world._dungeons.empty()) return "World";
        return "";
    }

    static std::vector<Facts> Expected() {
        std::vector<Facts> expected;
        const std::string path = std::string(TABLE_PATH) + std::string(VALIDATION_DATA);
        const auto asset = ResourceManager::Load<engine::TextAsset>(path);
        // An empty list isn't a pass: the check then fails at once and names pcData, the first
        // group.
        if (!asset) return expected;
        engine::log::Guarded(path, [&] {
            BinaryReader reader(DescriptorBase::Decode(VALIDATION_DATA, asset->bytes));
            BinaryHelper(reader).Serialize(expected);
        });
        return expected;
    }
};

// The counts add up to 20 records, which the check takes from the validation data one after
// another. The names serve only for reports; the member in All decides which table is read.
const TableManager::Validation::Group TableManager::Validation::groups[] = {
    {"pcData", 1, Unit, All<&Tables::_pcData>},
    {"monsterData", 4, Unit, All<&Tables::_monsterData>},
    {"pcExpSetData", 1, HeroExp, All<&Tables::_expSets>},
    {"pcAdvExpSetData", 1, AdventureExp, All<&Tables::_advExpSets>},
    {"pcSkillData", 1, Skill, All<&Tables::_skills>},
    {"monsterSkillData", 1, Skill, AllInSets},
    {"equippableItem", 4, Equipment, All<&Tables::_equippableItems>},
    {"passiveData", 4, Passive, All<&Tables::_passiveData>},
    {"decomposeData", 3, Decompose, All<&Tables::_decomposeData>},
};

bool TableManager::CheckDataValidation(std::string& dataName) const {
    const std::vector<Validation::Facts> expected = Validation::Expected();
    auto next = expected.begin();
    for (const Validation::Group& group : Validation::groups) {
        // Set before the records are read, so that on failure it names the table at fault. After a
        // success it still holds the last group's name and means nothing.
        dataName = group.dataName;
        for (int number = 0; number < group.count; ++number, ++next) {
            // The data ran out before the groups did, so it was made for other counts or couldn't
            // be read.
            if (next == expected.end()) return false;
            // Starts with the expected set and id, which tell read where to look; the facts are
            // then filled in from the store.
            Validation::Facts found{next->set, next->id};
            if (!group.read(*this, number, found) || !next->Match(found)) return false;
        }
    }
    const std::string_view missing = Validation::Missing(*_tables);
    if (!missing.empty()) dataName = missing;
    return missing.empty();
}

std::string TableManager::MakeValidationData() const {
    std::vector<Validation::Facts> chosen;
    for (const Validation::Group& group : Validation::groups) {
        const std::vector<Validation::Facts> all = group.all(*_tables);
        // With fewer records than the count, the division below would choose one of them twice,
        // and an empty table has none to choose.
        if (all.size() < static_cast<std::size_t>(group.count))
            throw DataError(std::string(group.dataName) + " needs " + std::to_string(group.count) + " records");
        for (int number = 0; number < group.count; ++number) {
            // Spreads the choice over the table, beginning with its first record: with 10 records
            // and a count of 4 it takes those at 0, 2, 5 and 7. The multiplication has to come
            // before the division, or the steps would be cut to whole numbers too early.
            chosen.push_back(all[all.size() * number / group.count]);
            group.read(*this, number, chosen.back());
        }
    }
    BinaryWriter writer;
    BinaryHelper(writer).Serialize(chosen);
    // These are the bytes as the writer made them, whereas Expected puts its asset through Decode
    // before reading.
    return writer.Bytes();
}
