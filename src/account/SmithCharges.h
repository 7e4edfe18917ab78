#pragma once

#include <cstdint>

#include "account/MessageAgentBase.h"

// The smith takes so many items apart for nothing. The server gives one more after a while, up to what the shop offers.
class SmithCharges final : public MessageAgentBase {
public:
    static SmithCharges& Instance();
    bool Setup(const Json& playerObj);  // the login's "player_info"; false when it lacks them
    void Update();                      // once a frame: asks for one more when it is due

    int ChargedDecomposeCount = 0;
    std::int64_t LastDecomposeTick = 0;  // when it gave the last one, in ticks since 1970
    bool Charging = false;               // a request that changes these is on its way,
    bool ChargeTimeout = false;          // or was lost
    bool Decomposing = false;            // something is being taken apart: no charge meanwhile

private:
    bool NeedsDecomposeCharge() const;
    void SendToChargeDecompose();
    void OnRecvDecomposeCharge(bool succeeded, const Json& reply);

    float _chargeTryIntervalTime = 1, _chargeWaitingTime = 0;
};
