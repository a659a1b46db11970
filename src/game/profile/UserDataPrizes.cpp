#include "core/QuonLog.h"
#include "core/SuperString.h"
#include "core/extensions/DateTimeHelpers.h"
#include "game/meta/events/PrizeData.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ErrorCode.h"

using engine::Value;
using StringCollider::SuperString;

void UserData::ParsePrizes(Row<DServerCall> item, int error) {
  if (!item || error != ErrorCode::SUCCESS) return;
  prizeData.clear();
  invalidPrizes.clear();
  const Value& data = item->GetData();
  const char* section = data.Has("prizes") ? "prizes" : "items";  // other servers than the game's own send the second name
  constexpr int unknownID = -1;
  for (const Value& entry : data[section].AsList()) {
    if (const Prize prize = ParsePrize(entry)) prizeData[prize->PrizeID] = prize;
    else invalidPrizes.push_back(entry["id"].IsNumber() ? entry["id"].AsInt() : unknownID);
  }
}

// Reads a prize, such as {"id": 7, "source": 2, "details": {"type": "Daily_Distance", "day": 12, "position": 3, "points": 5000}}.
// "type" is the event's id and "day" its round: the first kind of event was daily.
UserData::Prize UserData::ParsePrize(const Value& entry) {
  const Value& details = entry["details"];
  if (!entry["id"].IsNumber() || !entry["source"].IsNumber() || !details.IsMap()) return nullptr;
  for (const char* key : {"position", "points", "type", "day"})
    if (!details.Has(key)) QuonLog::LogError(std::string("A prize lacks the member ") + key);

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

  const Row<DPrize> definition = prize->GetPrize();
  if (definition && definition->Case()) return prize;
  const char* problem = definition ? "The prize has no case" : "No prize is known for this rank";
  QuonLog::LogError(SuperString::Format(problem, ". Event: ", prize->EventID, ", round: ", prize->EventRound,
      ", tier: ", prize->EventTier, ", rank: ", prize->Rank, ", source: ", int(prize->Source)));
  return nullptr;
}

// ---- unclaimed prizes

void UserData::SetPrizeCaseAddedToPending(int prizeID) { prizeData.erase(prizeID); }  // the case takes the prize's place

UserData::Prize UserData::GetPrize(PrizeSource source) const {
  for (auto& [id, prize] : prizeData)
    if (prize->Source == source) return prize;
  return nullptr;
}

UserData::Prize UserData::GetPrize(int prizeID) const {
  const auto found = prizeData.find(prizeID);
  return found == prizeData.end() ? nullptr : found->second;
}

// ---- not called by the game yet

UserData::Prize UserData::GetNextPrize() const { return prizeData.empty() ? nullptr : prizeData.begin()->second; }
