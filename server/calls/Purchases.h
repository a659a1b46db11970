#pragma once
#include "server/Call.h"

namespace server {

void GiveForgotten(Call& call);  // what was paid for, and got lost with the state's last changes

}  // namespace server
