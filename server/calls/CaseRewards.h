#pragma once
#include <string>
#include "server/Call.h"
#include "server/Tables.h"

// How much the cases contain. See CaseClaims.h for who may have them.
namespace server {

// These return a row of the sheet SlotCases or InstantCases. The row is false if there is no such case.
Table::Row CaseWithId(const std::string& id);
Table::Row FirstCaseOfType(const std::string& type);

// Gives the contents of a case that the game reports, up to the most that such a case contains. If no row has this id, the first
// row of this type decides.
void GiveCaseContents(Call& call, const std::string& id, const std::string& type);

}  // namespace server
