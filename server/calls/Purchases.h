#pragma once
#include "server/Call.h"

namespace server {

// Grants purchases again that were lost with the state's last changes. Called in the player's first session after the state was
// restored from its backup.
void RestoreLostPurchases(Call& call);

}  // namespace server
