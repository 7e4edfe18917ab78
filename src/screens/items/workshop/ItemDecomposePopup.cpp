/*
 * Gathers the slots that the player picks in _multiSelectDict and turns them into a Job, which
 * works out the gold price, the research points and the things that come out. No Job is kept: Sync
 * builds one to draw the page, and the button, the check for room and the request build their own
 * from the choice as it stands then. A click goes from OnClickDecomposeButton through
 * DecomposeItems to Send, and PlayEffect empties the choice once the request is done. OnFrame runs
 * beside this and shows how much work the smith has left.
 */
#include "screens/items/workshop/ItemDecomposePopup.h"

#include <algorithm>
#include <cmath>

#include "account/EgoPlayer.h"
#include "account/SmithCharges.h"
#include "account/items/EquippableItem.h"
#include "account/items/InventoryManager.h"
#include "account/log/UserlogManager.h"
#include "core/StringHelper.h"
#include "core/TimeHelper.h"
#include "data/battle/PassiveDescriptor.h"
#include "data/battle/PassiveSkill.h"
#include "data/economy/Decomposition.h"
#include "data/economy/Prices.h"
#include "data/store/TableManager.h"
#include "engine/Clock.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "screens/ActionEffect.h"
#include "screens/items/bag/BagActions.h"
#include "screens/items/dialogs/ItemCountPopup.h"
#include "shell/SceneManagerBase.h"
#include "units/Unit.h"

using engine::Localized;

namespace {

REGISTER_COMPONENT(ItemDecomposePopup);

// Null means that the item cannot be taken apart; IsSuitable answers by that alone.
const DecomposeDescriptor* DecomposeData(const ItemBase& item) {
    return Decomposition::Of(TableManager::Instance(), *item.Desc());
}

// Anything but equipment gives an empty list, so Job can loop over the result without asking what
// kind of item it has.
std::vector<std::int64_t> GemsIn(const ItemBase& item) {
    const auto* equipment = dynamic_cast<const EquippableItem*>(&item);
    return equipment ? equipment->SpinelItemIds() : std::vector<std::int64_t>();
}

// What the hero wears may get more out of things.
float RpFactor() {
    const Character* hero = EgoPlayer::Instance().Current();
    const Unit* unit = hero ? hero->Instance() : nullptr;
    float factor = 1;
    // With no hero, or no unit for one, the factor stays at 1 and leaves the points as they are.
    if (!unit) return factor;
    // Bonuses add up and do not multiply: passives of 1.2 and 1.1 give 1 + 0.2 + 0.1 = 1.3, not
    // 1.32.
    for (const auto& passive : unit->Passives())
        if (passive->Desc()._type == PassiveType::RP_GAINED) factor += passive->Value() - 1;
    return factor;
}

// Why the player should think twice; empty when there is no reason.
std::string Warning(const ItemBag::SlotCounts& chosen) {
    std::string text;
    if (AnyPrecious(chosen)) text += Localized("ITEM_RARITY_WARNING_DESC") + "\n";
    // The first item with gems stands for the rest, so this warning appears once however many such
    // items are chosen.
    const auto jewelled = std::ranges::find_if(chosen, [](const auto& entry) { return HasGems(*entry.first->Item()); });
    if (jewelled != chosen.end()) text += GemsAreIn(*jewelled->first->Item()) + "\n";
    return text;
}

}  // namespace

// What taking a choice apart costs and gives.
struct ItemDecomposePopup::Job {
    using Stack = std::pair<std::shared_ptr<ItemBase>, int>;

    explicit Job(const ItemBag::SlotCounts& chosen);
    std::vector<Stack> Results() const;  // to be shown
    bool Fits(const ItemBag& bag) const;

    Decomposition outcome;
    InventoryManager::ItemList gems;
};

// Each chosen slot must hold an item that has decompose data, since both are dereferenced here.
// CanSelectSlot has turned the others away beforehand.
ItemDecomposePopup::Job::Job(const ItemBag::SlotCounts& chosen) {
    for (const auto& [slot, count] : chosen) {
        const auto item = slot->Item();
        outcome.Add(*DecomposeData(*item), count);
        for (const std::int64_t id : GemsIn(*item))
            if (auto gem = EgoPlayer::Instance().Tessaron().FindSpinel(id)) gems.push_back(std::move(gem));
    }
    // Scaled once, on the sum, so that rounding does not eat the bonus of small items. Two items
    // of 2 points at a factor of 1.2 give 4.8, so 5; rounded one by one they would give 2 + 2 = 4.
    outcome.rp = std::lrint(RpFactor() * static_cast<float>(outcome.rp));
}

// Both ShowResults and Fits work from this list, so the room that is asked for matches what is
// shown. Products that cannot be created are left out, and gems count one apiece.
auto ItemDecomposePopup::Job::Results() const -> std::vector<Stack> {
    std::vector<Stack> results;
    for (const auto& [type, id, count] : outcome.products)
        if (auto item = ItemBase::CreateItem(0, type, id)) results.emplace_back(std::move(item), count);
    for (const auto& gem : gems) results.emplace_back(gem, 1);
    return results;
}

// It counts on empty slots alone, and so never on too few.
bool ItemDecomposePopup::Job::Fits(const ItemBag& bag) const {
    int needed = 0;
    for (const auto& [item, count] : Results()) {
        // At least 1, or the division below could be by zero. The division rounds up: 25 pieces in
        // stacks of 10 need (25 + 9) / 10 = 3 slots.
        const int stack = std::max(item->StackCount(), 1);
        needed += (count + stack - 1) / stack;
    }
    return bag.GetUsedSlotCount() + needed <= bag.MaxSlotNumber();
}

void ItemDecomposePopup::Describe(engine::ClassInfo& as) {
    WorkbenchPopup::Describe(as);
    // The click handlers are private and no method here calls them; they are reached through these
    // names.
    as.Method("OnClickDecomposeButton", &ItemDecomposePopup::OnClickDecomposeButton);
    as.Method("OnClickResultForwardButton", &ItemDecomposePopup::OnClickResultForwardButton);
    as.Method("OnClickResultBackwardButton", &ItemDecomposePopup::OnClickResultBackwardButton);
}

void ItemDecomposePopup::OnCreate() {
    WorkbenchPopup::OnCreate();
    // Tops a row up to count, so a row that is already full gets no more cells.
    const auto makeCells = [this](std::vector<engine::Ref<ItemSlotUI>>& cells, int count, std::string_view row) {
        while (std::ssize(cells) < count) cells.emplace_back(ItemSlotUI::Create(Part(row)))->SetManager(this);
    };
    makeCells(_sourceItemSlotUIs, MAX_NUMBER_OF_TARGET_ITEM, "Background/SourceItems/Slots");
    makeCells(_resultItemSlotUIs, NUMBER_OF_RESULT_ITEM_PER_PAGE, "Background/ResultItems/Slots");
}

void ItemDecomposePopup::Setup(NpcDescriptor::NpcType npcType, ItemBag& targetBag, int maxDecomposeCount) {
    // Filling the Deferred is what leads to Show; until then OnFrame finds no workshop and does
    // nothing.
    _workshop = {npcType, &targetBag, maxDecomposeCount};
}

void ItemDecomposePopup::Close() {
    UserlogManager::Instance().SendToSyncUserlog(true);
    WorkbenchPopup::Close();
}

// What it shows

void ItemDecomposePopup::Show() {
    // Sync gives up while there is no _itemBag, so the bag has to be opened first.
    OpenBag(*_workshop->bag);
    Sync();
}

bool ItemDecomposePopup::IsSuitable(const ItemSlot& slot) const { return DecomposeData(*slot.Item()); }

// Counts pieces, not slots: 3 from one stack and 4 from another make 7. The smith's limit is in
// pieces, that of MAX_NUMBER_OF_TARGET_ITEM in slots.
int ItemDecomposePopup::GetTotalItemCount() const {
    int total = 0;
    for (const auto& [slot, count] : _multiSelectDict) total += count;
    return total;
}

void ItemDecomposePopup::Sync() {
    if (!_itemBag) return;
    const Job job(_multiSelectDict);
    ShowBag();
    ShowSources();
    ShowResults(job);
    Text("Background/ResultItems/RpLabel", std::to_string(job.outcome.rp));
    Text("Background/GoldLabel", std::to_string(job.outcome.gold));
}

void ItemDecomposePopup::ShowSources() {
    // _sources is a scratch bag that is filled anew each time, because the cells can only show
    // slots. CanSelectSlot stops at as many entries as it has slots.
    _sources.ClearAllItem();
    for (const auto& [slot, count] : _multiSelectDict) _sources.PutItemInto(slot->Item(), count);
    for (int i = 0; i < MAX_NUMBER_OF_TARGET_ITEM; ++i) _sourceItemSlotUIs[i]->Setup(_sources.GetSlot(i));
}

void ItemDecomposePopup::ShowResults(const Job& job) {
    const std::vector<Job::Stack> results = job.Results();
    // The pages must know the new total before they are asked for entries. With 6 results the
    // second page shows entries 4 and 5, and its last two cells stay empty.
    _resultPages.SetEntries(results.size());
    _results.ClearAllItem();
    for (int i = 0; i < NUMBER_OF_RESULT_ITEM_PER_PAGE; ++i) {
        if (const auto entry = _resultPages.Entry(i))
            _results.SetItem(i, results[*entry].first, results[*entry].second);
        _resultItemSlotUIs[i]->Setup(_results.GetSlot(i));
    }
    Part("Background/ResultItems/ForwardButton").SetActive(_resultPages.Index() + 1 < _resultPages.Count());
    Part("Background/ResultItems/BackwardButton").SetActive(_resultPages.Index() > 0);
}

void ItemDecomposePopup::OnClickResultForwardButton() {
    if (_resultPages.Forward()) Sync();
}

void ItemDecomposePopup::OnClickResultBackwardButton() {
    if (_resultPages.Backward()) Sync();
}

void ItemDecomposePopup::OnFrame() {
    const SmithCharges& charges = SmithCharges::Instance();
    if (!_workshop || charges.Decomposing) return;
    // A limit of 0 or less also reads as endless. Otherwise the label takes off what is chosen but
    // not yet sent: 5 charges, 2 pieces chosen and a limit of 10 read "3/10".
    if (!IsBlacksmith() || _workshop->maxDecomposeCount <= 0)
        return Text("Background/DecomposeLabel", Localized("INFINITE"));
    Text("Background/DecomposeLabel", std::to_string(charges.ChargedDecomposeCount - GetTotalItemCount()) + "/" +
                                          std::to_string(_workshop->maxDecomposeCount));
    UpdateTimeData();
}

// The time until the smith does one more. Once it is up, the account asks the server by itself.
void ItemDecomposePopup::UpdateTimeData() {
    const SmithCharges& charges = SmithCharges::Instance();
    auto& label = Part<ui::Label>("Background/TimeLabel");
    // A fully rested smith has nothing to wait for, so the label goes away.
    if (charges.ChargedDecomposeCount >= _workshop->maxDecomposeCount) return label.Host().SetActive(false);

    const std::int64_t rested =
        TimeHelper::GetServerTickNow() - TimeHelper::MakeTimeWithTickFromEpoch(charges.LastDecomposeTick);
    // Ticks become whole seconds here: 125 seconds to go are passed on as 2 and 5. Below zero the
    // label keeps its last text unless the charge has timed out.
    const std::int64_t seconds = (economy::DECOMPOSE_CHARGE_UNIT_TIME - rested) / engine::Clock::TicksPerSecond;
    if (seconds >= 0) {
        label.Host().SetActive(true);
        label.SetText(StringHelper::SmartLocalization(
            "DECOMPOSE_CHARGE_LEFT_TIME @" + std::to_string(seconds / 60 % 60) + " @" + std::to_string(seconds % 60)));
    } else if (charges.ChargeTimeout) {
        label.SetText(Localized("CHARGING"));
    }
}

// Choosing

bool ItemDecomposePopup::CanSelectSlot(ItemSlotUI& target, int count) {
    if (!target.Item()) return false;
    if (!IsSuitable(*target.Slot())) return Refuse("CANNOT_DECOMPOSE_ITEM");
    if (std::ssize(_multiSelectDict) >= MAX_NUMBER_OF_TARGET_ITEM) return Refuse("MAX_TARGET_ITEM_LIMIT");
    // The pieces already chosen count too: with 5 charges and 3 pieces chosen, 3 more make 6 and
    // are refused.
    if (IsBlacksmith() && GetTotalItemCount() + count > SmithCharges::Instance().ChargedDecomposeCount)
        return Refuse("MAX_DECOMPOSE_LIMIT");
    return true;
}

void ItemDecomposePopup::SelectSlot(ItemSlotUI& target, int count) {
    // Only a selected cell with more than one piece, away from the smith, goes on to ask how many.
    if (!target.IsSelected() || count == 1 || IsBlacksmith()) {
        WorkbenchPopup::SelectSlot(target, count);
        return Sync();
    }
    // Keeps the slot and not the cell, since Setup can give a cell another slot. The number
    // replaces the one chosen before and is not added to it.
    const auto chosen = [this, slot = target.Slot()](int count) {
        _multiSelectDict[slot] = count;
        Sync();
    };
    Manager()->ShowItemCountPopup({.slot = target.Slot(),
                                   .count = count,
                                   .maxCount = count,
                                   .confirmCallback = engine::Bind(this, chosen),
                                   .cancelCallback = engine::Bind(this, &ItemDecomposePopup::Sync)});
}

// The work

void ItemDecomposePopup::OnClickDecomposeButton() {
    // An empty choice also stops a second click during PlayEffect, which clears the choice first.
    if (_multiSelectDict.empty() || DropLockedChoices()) return;
    if (EgoPlayer::Instance().Gold() < Job(_multiSelectDict).outcome.gold) {
        Refuse("NOT_ENOUGH_GOLD");
        return;
    }
    const std::string warning = Warning(_multiSelectDict);
    if (warning.empty()) return DecomposeItems();
    Manager()->ShowAlertPopup({.title = Localized("ITEM_RARITY_CONFIRM"),
                               .message = warning + "\n" + Localized("ITEM_RARITY_CONFIRM_DESC"),
                               .confirmStr = Localized("CONFIRM"),
                               .cancelStr = Localized("CANCEL"),
                               .confirmCallback = engine::Bind(this, &ItemDecomposePopup::DecomposeItems)});
}

void ItemDecomposePopup::DecomposeItems() {
    // Asked after the player has confirmed, because the bag may have filled up in the meantime.
    // The room is sought in the normal bag, whichever bag the items come from.
    if (Job(_multiSelectDict).Fits(EgoPlayer::Instance().NormalBag()))
        UserlogManager::Instance().SendToSyncUserlog(false, engine::Bind(this, &ItemDecomposePopup::Send));
    else
        Refuse("INVENTORY_IS_FULL");
}

void ItemDecomposePopup::Send() {
    // Worked out again, because Send runs as a callback of the user log and not straight from the
    // click.
    const Job job(_multiSelectDict);
    const auto done = engine::Bind(this, [this] { Run(PlayEffect()); });
    EgoPlayer::Instance().Inven().SendToDecomposeItems(IsBlacksmith(), _multiSelectDict, job.outcome, done, {});
}

engine::Routine ItemDecomposePopup::PlayEffect() {
    // The choice goes at once, but the cells keep their old look until the Sync a quarter of a
    // second later, when the effect is under way.
    _multiSelectDict.clear();
    const engine::Ref<ActionEffect> effect = ActionEffect::Begin(Host());
    effect->Show("ui_decompose_effect", Part("Background/SourceItems"));
    effect->Play("Decomp");
    co_await engine::Seconds(0.25f);
    Sync();
    co_await engine::Seconds(0.75f);
    effect->End();
}
