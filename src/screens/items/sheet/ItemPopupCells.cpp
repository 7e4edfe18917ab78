/*
 * Writes the scrolling part of the sheet as a column of cells. ShowCells empties the grid and
 * appends in reading order: the item's own values, a comparison with what the hero wears, a hint
 * for books and recipes, and the description. Influence lists are first turned into maps by
 * parameter type, from which the stat lines and the comparison are built. AddValueCells and
 * DiffStatus are static and take the item as an argument, so they work without an open sheet. The
 * hero's class, level and equipment come from EgoPlayer at the moment of drawing.
 */
#include <map>

#include "account/EgoPlayer.h"
#include "account/heroes/SkillItem.h"
#include "account/heroes/SkillManager.h"
#include "account/items/EquippableItem.h"
#include "account/items/SpinelItem.h"
#include "core/StringHelper.h"
#include "data/battle/PassiveSkill.h"
#include "data/battle/SkillDescriptor.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "data/economy/SpinelItemDescriptor.h"
#include "data/economy/UsableItemDescriptor.h"
#include "engine/base/Parse.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "screens/items/cells/ItemLook.h"
#include "screens/items/sheet/ItemPopup.h"
#include "screens/items/sheet/ItemSheetCells.h"

using engine::Localized;
using engine::NumberText;
using enum ActorParameterType;

namespace {

// MORE and LESS colour an item's own numbers by their sign. The comparison in DiffStatus uses the
// colours of ItemDescriptor instead.
constexpr Color32 BONUS{0x99, 0xD9, 0xEA, 0xFF}, MORE{0xF1, 0x2B, 0x11, 0xFF}, LESS{0x11, 0x75, 0xF1, 0xFF};
constexpr Color32 OWN_PASSIVE{0xE8, 0xDD, 0xB0, 0xFF}, GEM_PASSIVE{0xF6, 0x89, 0x69, 0xFF};

using Values = OrderedMap<ActorParameterType, float>;

Values ByType(const Influence::List& influences) {
    Values values;
    // Assigns and does not add: of two influences with the same type, say 5 and then 3, the map
    // keeps 3.
    for (const auto& influence : influences) values[influence->_parameterType] = influence->_bendingValue;
    return values;
}

std::string Name(ActorParameterType type) { return Localized(EnumName(type)); }

// The name, and the number in the one colour with a plus, or in the other.
std::string SignedLine(ActorParameterType type, float value, Color32 above, Color32 otherwise) {
    // Zero falls on the second side and gets no plus. A negative number brings its own minus.
    return Name(type) + " " +
           (value > 0 ? Colored(above, "+" + NumberText(value)) : Colored(otherwise, NumberText(value)));
}

void AddPassiveCells(ItemSheetCells& cells, const IPassiveItem::PassiveList& passives, Color32 color) {
    for (const auto& passive : passives) cells.AddLabelCell(Colored(color, passive->GetLocalizedStr()));
}

void AddSpinelCell(ItemSheetCells& cells, const EquippableItem& item) {
    // Equipment without sockets, or without any room for option cost, gets no gem cell at all.
    if (item.EquipDesc()->_optionCost <= 0 || item.SocketCount() <= 0) return;
    engine::Object* cell = cells.AddCell("SpinelCell");
    if (!cell) return;
    const auto gems = item.Spinels();
    // Runs over every socket the cell has, not just the item's, so that the surplus ones are
    // switched off: with a SocketCount of 2, Slot0 and Slot1 are shown and the rest hidden. A
    // socket without a gem keeps the sprite it came with.
    for (int i = 0; i < EquippableItem::MAX_EQUIPED_SPINEL; ++i) {
        engine::Object& socket = cell->Part("Slot" + std::to_string(i));
        socket.SetActive(i < item.SocketCount());
        if (i < std::ssize(gems)) socket.Part<ui::Sprite>("Sprite").SetName(gems[i]->SpinelDesc()->_slotIconName);
    }
    cell->Part<ui::Label>("CostValue")
        .SetText(std::to_string(item.UsedOptionCost()) + "/" + std::to_string(item.MaxOptionCost()));
}

// "Attack 10(+3)~20", or the defense, with what the enhancement adds.
std::string BaseLine(Values base, const Values& bonus) {
    // Formats one number and strikes it from base, so that the loop below prints just what has not
    // been used. That is why base is passed by value: the caller's map stays whole.
    const auto take = [&](ActorParameterType type) {
        std::string text = NumberText(base.Get(type));
        if (bonus.Has(type)) text += "(" + Colored(BONUS, "+" + NumberText(bonus.Get(type))) + ")";
        base.Remove(type);
        return text;
    };
    std::string line;
    // Both ends are needed for a range. With only one of them present, it is left in base and
    // comes out in the loop.
    if (base.Has(AttackMin) && base.Has(AttackMax)) line = Name(Attack) + " " + take(AttackMin) + "~" + take(AttackMax);
    if (base.Has(Defense)) line = Name(Defense) + " " + take(Defense);
    for (const auto& [type, value] : base) line += Name(type) + " " + Colored(MORE, "+" + NumberText(value));
    return line;
}

void AddStatCells(ItemSheetCells& cells, const EquippableItem& item) {
    // An item rolled for display gets a title that calls it an example, as its numbers are not
    // those of a piece somebody owns.
    cells.AddTitleCell(item.IsTemporary() ? ItemSheetCells::StatTitle("ITEM_EXAMPLE", *item.EquipDesc())
                                          : Localized("EQUIPPMENT_STATE"));
    Values base, other;
    // Relies on the order of the enum: types up to and including Defense go into the base line,
    // later ones get a line each. Moving an entry across Defense changes where it is shown.
    for (const auto& [type, value] : ByType(item.Influences())) (type <= Defense ? base : other)[type] = value;
    if (!base.empty()) cells.AddLabelCell(BaseLine(base, ByType(item.EnhanceInfluences())));
    for (const auto& [type, value] : other) cells.AddLabelCell(SignedLine(type, value, MORE, LESS));
    AddPassiveCells(cells, item.Passives(), OWN_PASSIVE);
    AddPassiveCells(cells, item.GetSpinelPassives(), GEM_PASSIVE);
    cells.AddSeparateCell();
}

bool IsMadeFor(const Character& hero, const ItemDescriptor& item) {
    return item._limitClass == ActorClass::ALL || item._limitClass == hero.ClassType();
}

// What the current hero takes off to wear this: for a greatsword, what lies in both hands.
std::vector<std::shared_ptr<EquippableItem>> WornInstead(const EquippableItem& item) {
    std::vector<std::shared_ptr<EquippableItem>> pieces;
    Character* hero = EgoPlayer::Instance().Current();
    // No hero, or a piece for another class, means that nothing would be taken off.
    if (!hero || !IsMadeFor(*hero, *item.Desc())) return pieces;
    const Equipment& worn = hero->EquipBag();
    const auto part = item.EquipDesc()->_part;
    // OtherHand may give null. A null slot, an empty one and an item that is no equipment are all
    // passed over, so the result has from zero to two pieces.
    for (const ItemSlot* slot : {&worn.SlotFor(part), worn.OtherHand(part)})
        if (auto piece = slot ? std::dynamic_pointer_cast<EquippableItem>(slot->Item()) : nullptr)
            pieces.push_back(std::move(piece));
    return pieces;
}

// What it brings besides its numbers, of its own and by its gems.
std::vector<std::string> Options(const EquippableItem& item) {
    std::vector<std::string> texts;
    // GetPassives covers the item and its gems together, unlike the separate lists that
    // AddStatCells colours differently.
    for (const auto& passive : item.GetPassives()) texts.push_back(passive->GetLocalizedStr());
    return texts;
}

void AddGemCells(ItemSheetCells& cells, const SpinelItem& gem) {
    cells.AddTitleCell(Localized(gem.IsTemporary() ? "ITEM_EXAMPLE" : "EQUIPPMENT_STATE"));
    AddPassiveCells(cells, gem.Passives(), GEM_PASSIVE);
    cells.AddSeparateCell();
    cells.AddTitleCell(Localized("ATTACHABLE_EQUIPMENT_KIND"));
    for (const auto kind : gem.SpinelDesc()->_mountKinds) cells.AddLabelCell(Localized(EnumName(kind)));
    cells.AddSeparateCell();
}

// Why it can't be used yet, if the player's level is too low.
bool AddLevelCell(ItemSheetCells& cells, const ItemDescriptor& item) {
    // The result tells whether a line was added, so that ShowCells can leave out the separator
    // when there is none. With _limitLevel 15, a player at level 12 gets the line, one at 15 does
    // not.
    if (EgoPlayer::Instance().Level() >= item._limitLevel) return false;
    cells.AddLabelCell(Colored(ItemDescriptor::NEGATIVE_COLOR,
                               Localized("EQUIPPABLE_LEVEL") + " " + std::to_string(item._limitLevel)));
    return true;
}

// What a book teaches, and whether that is of use to the current hero.
void AddBookCells(ItemSheetCells& cells, const UsableItemDescriptor& book) {
    // Built only to reach the skill's descriptor. If there is none, the book adds no cells, not
    // even a separator.
    const SkillItem skill(book._skillSetId, 1);
    if (!skill.SkillDesc()) return;
    cells.AddTitleCell(Localized("BOOK_TEACHES"));
    cells.AddLabelCell(skill.SkillDesc()->GetSkillDesc());
    const EgoPlayer& player = EgoPlayer::Instance();
    const auto tell = [&](bool good, const std::string& text) {
        cells.AddLabelCell(Colored(good ? ItemDescriptor::POSITIVE_COLOR : ItemDescriptor::NEGATIVE_COLOR, text));
    };
    if (const Character* hero = player.Current()) {
        // Knows is asked only for the hero's own class. A foreign class gives INVALID_CLASS, a
        // skill already learnt HAS_SKILL, both in the negative colour; BOOK_IS_NEW alone is
        // positive. Without a hero there is no verdict.
        const bool isForHero = IsMadeFor(*hero, book), known = isForHero && player.Skill().Knows(book._skillSetId);
        tell(isForHero && !known, Localized(!isForHero ? "INVALID_CLASS" : known ? "HAS_SKILL" : "BOOK_IS_NEW"));
        AddLevelCell(cells, book);
    }
    cells.AddSeparateCell();
}

}  // namespace

void ItemPopup::AddValueCells(ItemSheetCells& cells, const ItemBase& item) {
    if (const auto* equipment = dynamic_cast<const EquippableItem*>(&item)) {
        AddSpinelCell(cells, *equipment);
        AddStatCells(cells, *equipment);
    }
    if (const auto* gem = dynamic_cast<const SpinelItem*>(&item)) AddGemCells(cells, *gem);
}

void ItemPopup::ShowCells() {
    ItemSheetCells cells(Part<ui::Grid>("Background/ScrollView/Grid"));
    // The sheet is set up again for each item it shows, so the previous item's cells have to go
    // first.
    cells.Clear();
    AddValueCells(cells, *Item());
    // Left out for a sheet opened from a worn cell, where the piece would be compared with itself.
    if (const auto equipment = std::dynamic_pointer_cast<EquippableItem>(Item()); equipment && !WornCell()) {
        cells.AddTitleCell(Localized("EQUIPCHANGE"));
        for (const auto& goes : WornInstead(*equipment))
            cells.AddLabelCell(InRarityColor(*goes->Desc(), NameWithLevel(*goes)));
        for (const std::string& line : DiffStatus(*equipment)) cells.AddLabelCell(line);
        cells.AddSeparateCell();
    }
    const ItemDescriptor& desc = *Item()->Desc();
    // The type decides the cast to UsableItemDescriptor. A recipe has no text of its own here and
    // adds just the level line, if that is needed.
    if (desc._type == ItemDescriptor::ItemType::SKILL)
        AddBookCells(cells, static_cast<const UsableItemDescriptor&>(desc));
    else if (desc._type == ItemDescriptor::ItemType::RECIPE && AddLevelCell(cells, desc))
        cells.AddSeparateCell();
    cells.AddDescCell(Localized(desc.GetLocalDescriptionKey()));
}

std::vector<std::string> ItemPopup::DiffStatus(const EquippableItem& equipItem) {
    Character* hero = EgoPlayer::Instance().Current();
    // An empty result means that there is no hero. In the other cases there is at least one line.
    if (!hero) return {};
    if (!IsMadeFor(*hero, *equipItem.Desc()))
        return {Colored(ItemDescriptor::NEGATIVE_COLOR, Localized("INVALID_CLASS"))};

    // Being sorted by the enum, the map lists the numbers in the same order for any pair of items.
    std::map<ActorParameterType, float> difference;
    // Adds a piece's numbers, enhancement included, with a sign: plus for the new one, minus for
    // each one taken off. Attack 10 with a bonus of 3 against a worn 8 gives 13 - 8 = +5. If a
    // shield with 5 defense comes off too, that type ends at -5.
    const auto count = [&](const EquippableItem& item, float sign) {
        const Values bonus = ByType(item.EnhanceInfluences());
        for (const auto& [type, value] : ByType(item.Influences()))
            difference[type] += sign * (value + bonus.Get(type));
    };
    std::vector<std::string> gains = Options(equipItem), losses;
    count(equipItem, +1);
    for (const auto& worn : WornInstead(equipItem)) {
        count(*worn, -1);
        for (std::string& option : Options(*worn)) {
            // Options are matched by their text, one for one. If the new piece has A twice and the
            // worn one A and B, one A is struck from the gains and B becomes a loss. The cast to
            // void gives both branches of the conditional the same type.
            const auto same = std::ranges::find(gains, option);
            same == gains.end() ? losses.push_back(std::move(option)) : void(gains.erase(same));
        }
    }

    std::vector<std::string> lines;
    for (const auto& [type, value] : difference)
        if (value != 0)
            lines.push_back(SignedLine(type, value, ItemDescriptor::POSITIVE_COLOR, ItemDescriptor::NEGATIVE_COLOR));
    const auto with = [](const char* key, const std::string& option) {
        return StringHelper::Replace(Localized(key), "@1", option);
    };
    for (const std::string& option : gains)
        lines.push_back(Colored(ItemDescriptor::POSITIVE_COLOR, with("COMPARE_GAINS", option)));
    for (const std::string& option : losses)
        lines.push_back(Colored(ItemDescriptor::NEGATIVE_COLOR, with("COMPARE_LOSES", option)));
    // Says so when the two are equal in everything, since an empty list would leave the
    // comparison's title with nothing under it.
    if (lines.empty()) lines.push_back(Localized("NOTHING"));
    return lines;
}
