#pragma once
#include "server/Call.h"

// Loot cases: those won wait as pending ones until they are opened at once or stand in one of four slots, where time opens them.
namespace server {

// Category: "slot", "free" or "instant". Gives its pending id.
std::string AddPendingCase(
    Call& call, const std::string& id, const std::string& type, const std::string& category, const std::string& league = "");
void AnswerCases(Call& call);

}  // namespace server
