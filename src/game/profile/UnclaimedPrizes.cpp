/*
 * Turns the server's list of prizes into objects by id. A successful response replaces the whole
 * previous list: ParsePrize checks each entry, and those it rejects leave only their id in
 * invalidPrizes. A prize then stays available until its case is handed over or the list is
 * cleared.
 */
#include "game/profile/UnclaimedPrizes.h"
#include "core/QuonLog.h"
#include "core/SuperString.h"
#include "core/extensions/DateTimeHelpers.h"
#include "game/meta/events/PrizeData.h"
#include "game/profile/server/ErrorCode.h"

using engine::Value;
using StringCollider::SuperString;
using Prize = UnclaimedPrizes::Prize;

// Reads a prize, such as {"id": 7, "source": 2, "details": {"type": "Daily_Distance", "day": 12, "position": 3, "points": 5000}}.
// "type" is the event's id and "day" its round: the first kind of event was daily. Returns null if the player can't get the prize.
static Prize ParsePrize(const Value& entry) {
  const Value& details = entry["details"];
  // Without these values the entry is rejected with no log message. A missing detail, in contrast,
  // is logged below but doesn't reject the prize by itself.
  if (!entry["id"].IsNumber() || !entry["source"].IsNumber() || !details.IsMap()) return nullptr;
  for (const char* key : {"position", "points", "type", "day"})
    if (!details.Has(key)) QuonLog::LogError(std::string("UserData::ParsePrize details [") + key + "] is empty key");

  const Prize prize = engine::MakeShared<PrizeData>();
  prize->Source = PrizeSource(entry["source"].AsInt());
  prize->PrizeID = entry["id"].AsInt();
  prize->EventID = details["type"].AsText();
  prize->EventTier = details["tierName"].AsText();
  prize->EventRound = details["day"].AsInt();
  prize->RoundEndTime = DateTimeHelpers::UnixTimeToTicks(details["endTime"].AsLong());
  prize->Rank = details["position"].AsInt();
  prize->Score = details["points"].AsInt();
  prize->PI = details["pi"].AsInt();

  // The definition is looked up through the prize, so its fields have to be filled first.
  const Row<DPrize> definition = prize->GetPrize();
  if (definition && definition->Case()) return prize;
  const char* missing = definition ? "case" : "data";
  QuonLog::LogError(SuperString::Format("UserData::ParsePrize Prize ", missing, " invalid for. ID:[", prize->EventID, "]. Round:[",
      prize->EventRound, "]. Tier:[", prize->EventTier, "]. Source:[", int(prize->Source), "]"));
  return nullptr;
}

void UnclaimedPrizes::ParsePrizes(Row<DServerCall> item, int error) {
  // Returning before ClearPrizes keeps the known prizes when a call fails.
  if (!item || error != ErrorCode::SUCCESS) return;
  ClearPrizes();
  const Value& data = item->GetData();
  const char* section = data.Has("prizes") ? "prizes" : "items";  // "items" comes from other servers than the game's own
  constexpr int unknownID = -1;
  for (const Value& entry : data[section].AsList()) {
    // If an id occurs twice, the later prize replaces the earlier one. A rejected entry without a
    // numeric id is recorded as -1.
    if (const Prize prize = ParsePrize(entry)) prizeData[prize->PrizeID] = prize;
    else invalidPrizes.push_back(entry["id"].IsNumber() ? entry["id"].AsInt() : unknownID);
  }
}

void UnclaimedPrizes::SetPrizeCaseAddedToPending(int prizeID) { prizeData.erase(prizeID); }

void UnclaimedPrizes::ClearPrizes() {
  prizeData.clear();
  invalidPrizes.clear();
}

// ---- not called by the game yet

Prize UnclaimedPrizes::GetNextPrize() const { return prizeData.empty() ? nullptr : prizeData.begin()->second; }

Prize UnclaimedPrizes::GetPrize(PrizeSource source) const {
  // The map is ordered for lookup by id, so a source needs a search, which returns the first
  // match.
  for (auto& [id, prize] : prizeData)
    if (prize->Source == source) return prize;
  return nullptr;
}

Prize UnclaimedPrizes::GetPrize(int prizeID) const {
  // Uses find because operator[] would add a null prize for an unknown id.
  const auto found = prizeData.find(prizeID);
  return found == prizeData.end() ? nullptr : found->second;
}
