#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "server/Call.h"
#include "server/Tables.h"

// Chain events: a few races in a row in a partner's car, whose total score and cash fill a case. All players have the same events
// at the same time. Terms:
//   period    four days, of which events run for the first three
//   host      one of the game's characters, who holds the events of a period; the next period has the next host
//   chapter   one of the host's events; each is unlocked by mastering the previous one
//   run       a player's progress in a chapter, see ChainRuns.cpp and ChainPrizes.h
namespace server {

constexpr int64_t chainPeriodDuration = 4 * day;
constexpr int64_t chainEventDuration = 3 * day;  // from the start of the period

// Returns the number of the period. time: in Unix seconds
constexpr int64_t ChainPeriodAt(int64_t time) { return time / chainPeriodDuration; }

Table::Row ChainEventRow(const std::string& id);     // row of the sheet: host, races and type of the case
const Value& ChainEventData(const std::string& id);  // entry in assets/server/chainEvents.json: cost and prizes

std::vector<std::vector<std::string>> ChaptersByHost();  // in the order in which they are unlocked
std::vector<std::string> ChaptersInPeriod(int64_t periodNumber);
std::string RequiredChapter(const std::string& id);  // the chapter that unlocks this one; "" if it is open to all players

// Returns when the event's current run started, in Unix seconds; 0 if the event isn't running.
int64_t ChainEventStart(const std::string& id, int64_t now);

}  // namespace server
