/*
 * Asks the server for further free dismantlings and keeps the count that it reports. Update runs
 * the cycle: NeedsDecomposeCharge decides whether one is due, a growing wait spaces the attempts,
 * and OnRecvDecomposeCharge takes over the answer. The public flags work as a lock between this
 * request and a dismantling under way.
 */
#include "account/SmithCharges.h"

#include <cstdlib>
#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "core/JsonHelper.h"
#include "core/TimeHelper.h"
#include "data/economy/Prices.h"
#include "data/economy/ShopLevelDescriptor.h"
#include "data/store/TableManager.h"
#include "data/world/ShopDescriptor.h"
#include "engine/Clock.h"
#include "engine/Runtime.h"
#include "shell/ClientVersion.h"

SmithCharges& SmithCharges::Instance() { return engine::Runtime::Current().Single<SmithCharges>(); }

bool SmithCharges::Setup(const Json& playerObj) {
    Charging = false;
    return JsonHelper::GetIntField(playerObj, "decompose_count", ChargedDecomposeCount, 0) &&
           JsonHelper::GetLongField(playerObj, "last_decompose_tick", LastDecomposeTick, 0);
}

void SmithCharges::Update() {
    if (!NeedsDecomposeCharge()) return;
    // The wait grows only in frames where a charge is due; otherwise it stands still and goes on
    // from there.
    if (_chargeWaitingTime > _chargeTryIntervalTime) {
        _chargeWaitingTime = 0;
        SendToChargeDecompose();
    } else {
        _chargeWaitingTime += engine::Clock::Current().Delta();
    }
}

bool SmithCharges::NeedsDecomposeCharge() const {
    // A timeout overrides both flags, so a lost request doesn't block the next one for good.
    if ((Charging || Decomposing) && !ChargeTimeout) return false;
    const int* level = EgoPlayer::Instance().ShopLevelDict().Find(ShopDescriptor::BLACKSMITH_ID);
    const auto* levels = TableManager::Instance().ShopLevelData().Find(ShopDescriptor::BLACKSMITH_ID);
    const ShopLevelDescriptor* smith = level && levels ? levels->Find(*level) : nullptr;
    // With an offer of 5 and a count of 5 nothing is asked for, however long ago the last charge
    // was.
    if (!smith || ChargedDecomposeCount >= smith->_decompose) return false;
    const std::int64_t last = TimeHelper::MakeTimeWithTickFromEpoch(LastDecomposeTick);
    // One that is yet to come was told by a clock that was ahead: the server puts it right.
    return std::abs(TimeHelper::GetServerTickNow() - last) > economy::DECOMPOSE_CHARGE_UNIT_TIME;
}

void SmithCharges::SendToChargeDecompose() {
    Charging = true;
    ChargeTimeout = false;
    // Fruitless attempts thus follow waits of just over 1, 2, 4 and 8.
    _chargeTryIntervalTime *= 2;  // until the server has given something
    SendWithoutLog("decompose_charge", {{"version", ClientVersion}, {"unit_time", economy::DECOMPOSE_CHARGE_UNIT_TIME}},
                   engine::Bind(this, &SmithCharges::OnRecvDecomposeCharge), {.background = true, .retry = false});
}

void SmithCharges::OnRecvDecomposeCharge(bool succeeded, const Json& reply) {
    bool timeout;
    // Charging stays set here; it is ChargeTimeout that lets the next attempt through.
    if (JsonHelper::GetBoolField(reply, "timeout", timeout)) {
        ChargeTimeout = timeout;
        return;
    }
    // Kept to tell a real charge from a reply that gave nothing: only a changed tick brings the
    // wait back to 1.
    const std::int64_t before = LastDecomposeTick;
    if (succeeded && (!JsonHelper::GetIntField(reply, "decompose_count", ChargedDecomposeCount, 0) ||
                      !JsonHelper::GetLongField(reply, "last_decompose_tick", LastDecomposeTick, 0)))
        return;
    Charging = false;
    // By the server's clock it may be too early.
    if (succeeded && LastDecomposeTick != before) _chargeTryIntervalTime = 1;
}
