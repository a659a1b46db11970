#pragma once
#include <string>
#include "server/Call.h"

// Which cases players may have. See CaseRewards.h for the contents.
namespace server {

// Uses up what entitles the player to a case: a prize, a won race or a gift. Refuses the call if there is nothing. For cases that
// are sold, only checks that the call pays enough; the caller takes the payment.
//   id   row of the case in the sheet SlotCases or InstantCases
void ClaimCase(Call& call, const std::string& id);

}  // namespace server
