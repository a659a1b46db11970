#pragma once
#include "server/Call.h"

namespace server {

void RestoreLostPurchases(Call& call);  // grants again what was paid for and was lost with the state's last changes

}  // namespace server
