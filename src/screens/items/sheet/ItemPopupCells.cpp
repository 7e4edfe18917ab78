#include <map>

#include "account/EgoPlayer.h"
#include "account/items/EquippableItem.h"
#include "account/items/SpinelItem.h"
#include "data/battle/PassiveSkill.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "data/economy/SpinelItemDescriptor.h"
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

constexpr Color32 BONUS{0x99, 0xD9, 0xEA, 0xFF}, MORE{0xF1, 0x2B, 0x11, 0xFF}, LESS{0x11, 0x75, 0xF1, 0xFF};
constexpr Color32 OWN_PASSIVE{0xE8, 0xDD, 0xB0, 0xFF}, GEM_PASSIVE{0xF6, 0x89, 0x69, 0xFF};

using Values = OrderedMap<ActorParameterType, float>;

Values ByType(const Influence::List& influences) {
    Values values;
    for (const auto& influence : influences) values[influence->_parameterType] = influence->_bendingValue;
    return values;
}

std::string Name(ActorParameterType type) { return Localized(EnumName(type)); }

// The name, and the number in the one colour with a plus, or in the other.
std::string SignedLine(ActorParameterType type, float value, Color32 above, Color32 otherwise) {
    return Name(type) + (value > 0 ? Colored(above, "+" + NumberText(value)) : Colored(otherwise, NumberText(value)));
}

void AddPassiveCells(ItemSheetCells& cells, const IPassiveItem::PassiveList& passives, Color32 color) {
    for (const auto& passive : passives) cells.AddLabelCell(Colored(color, passive->GetLocalizedStr()));
}

void AddSpinelCell(ItemSheetCells& cells, const EquippableItem& item) {
    if (item.EquipDesc()->_optionCost <= 0 || item.SocketCount() <= 0) return;
    engine::Object* cell = cells.AddCell("SpinelCell");
    if (!cell) return;
    const auto gems = item.Spinels();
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
    const auto take = [&](ActorParameterType type) {
        std::string text = NumberText(base.Get(type));
        if (bonus.Has(type)) text += "(" + Colored(BONUS, "+" + NumberText(bonus.Get(type))) + ")";
        base.Remove(type);
        return text;
    };
    std::string line;
    if (base.Has(AttackMin) && base.Has(AttackMax)) line = Name(Attack) + " " + take(AttackMin) + "~" + take(AttackMax);
    if (base.Has(Defense)) line = Name(Defense) + " " + take(Defense);
    for (const auto& [type, value] : base) line += Name(type) + Colored(MORE, "+" + NumberText(value));
    return line;
}

void AddStatCells(ItemSheetCells& cells, const EquippableItem& item) {
    cells.AddTitleCell(item.IsTemporary() ? ItemSheetCells::StatTitle(*item.EquipDesc())
                                          : Localized("EQUIPPMENT_STATE"));
    Values base, other;
    for (const auto& [type, value] : ByType(item.Influences())) (type <= Defense ? base : other)[type] = value;
    if (!base.empty()) cells.AddLabelCell(BaseLine(base, ByType(item.EnhanceInfluences())));
    for (const auto& [type, value] : other) cells.AddLabelCell(SignedLine(type, value, MORE, LESS));
    AddPassiveCells(cells, item.Passives(), OWN_PASSIVE);
    AddPassiveCells(cells, item.GetSpinelPassives(), GEM_PASSIVE);
    cells.AddSeparateCell();
}

void AddGemCells(ItemSheetCells& cells, const SpinelItem& gem) {
    cells.AddTitleCell(Localized("EQUIPPMENT_STATE"));
    AddPassiveCells(cells, gem.Passives(), GEM_PASSIVE);
    cells.AddSeparateCell();
    cells.AddTitleCell(Localized("ATTACHABLE_EQUIPMENT_KIND"));
    for (const auto kind : gem.SpinelDesc()->_mountKinds) cells.AddLabelCell(Localized(EnumName(kind)));
    cells.AddSeparateCell();
}

}  // namespace

void ItemPopup::ShowCells() {
    ItemSheetCells cells(Part<ui::Grid>("Background/ScrollView/Grid"));
    cells.Clear();
    if (const auto equipment = std::dynamic_pointer_cast<EquippableItem>(Item())) {
        AddSpinelCell(cells, *equipment);
        AddStatCells(cells, *equipment);
        if (!WornCell()) {
            cells.AddTitleCell(Localized("EQUIPCHANGE"));
            for (const std::string& line : DiffStatus(*equipment)) cells.AddLabelCell(line);
            cells.AddSeparateCell();
        }
    }
    if (const auto gem = std::dynamic_pointer_cast<SpinelItem>(Item())) AddGemCells(cells, *gem);
    cells.AddDescCell(Localized(Item()->Desc()->GetLocalDescriptionKey()));
}

std::vector<std::string> ItemPopup::DiffStatus(const EquippableItem& equipItem) {
    Character* hero = EgoPlayer::Instance().Current();
    if (!hero) return {};
    const EquippableItemDescriptor& desc = *equipItem.EquipDesc();
    if (desc._limitClass != ActorClass::ALL && desc._limitClass != hero->ClassType())
        return {Colored(ItemDescriptor::NEGATIVE_COLOR, Localized("INVALID_CLASS"))};

    std::map<ActorParameterType, float> difference;
    const auto count = [&](const EquippableItem& item, float sign) {
        const Values bonus = ByType(item.EnhanceInfluences());
        for (const auto& [type, value] : ByType(item.Influences()))
            difference[type] += sign * (value + bonus.Get(type));
    };
    count(equipItem, +1);
    for (const ItemSlot* goes : {&hero->EquipBag().SlotFor(desc._part), hero->EquipBag().OtherHand(desc._part)})
        if (const auto worn = goes ? std::dynamic_pointer_cast<EquippableItem>(goes->Item()) : nullptr)
            count(*worn, -1);

    std::vector<std::string> lines;
    for (const auto& [type, value] : difference)
        if (value != 0)
            lines.push_back(SignedLine(type, value, ItemDescriptor::POSITIVE_COLOR, ItemDescriptor::NEGATIVE_COLOR));
    if (lines.empty()) lines.push_back(Localized("NOTHING"));
    return lines;
}
