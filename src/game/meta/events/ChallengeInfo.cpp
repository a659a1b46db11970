#include "game/meta/events/ChallengeInfo.h"
#include "game/data/races/DLevel.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/ChallengeTiers.h"
#include "game/meta/events/ChallengeOfferData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/Server.h"
#include "game/profile/server/ServerSettings.h"
#include "game/profile/server/UnhandledError.h"
#include "game/services/DAchievements.h"

using engine::Shared, engine::Value;

void ChallengeInfo::ParseServerData(const Value& eventData) {
  // The player claims the prize of the past round before the new one starts.
  const Value& round = eventData.Has("pastRoundWithPrize") ? eventData["pastRoundWithPrize"] : eventData["currentRound"];
  if (!round.IsMap()) return;
  LiveEventInfo::ParseServerData(round);
  if (DChallenge()->generateTracks && !DChallenge()->races.empty()) SetRaceAndWeather(Seed());
  else SetRace(nullptr);
  tierID = round["tierID"].AsText();
  ParseCashCap(round);
  if (round.Has("leaders")) ParseLeaders(round["leaders"]);
  if (round.Has("myBest")) UpdateYourPlayerLeaderboardData(round["myBest"]);
  prizeId = round["prizeID"].AsInt();
  offer = round["offer"].IsMap() ? engine::MakeShared<ChallengeOfferData>(*this) : nullptr;
  if (offer) offer->Parse(round["offer"]);
}

// ---- the leaderboard

ChallengeInfo::Player ChallengeInfo::ParsePlayerLeaderboardData(const Value& data, Row<::DChallenge> dChallenge) {
  if (!data.IsMap()) return nullptr;
  auto number = [&](const char* key, int64_t fallback) { return data.Has(key) ? data[key].AsLong() : fallback; };
  auto text = [&](const char* key, const char* fallback) { return data.Has(key) ? data[key].AsText() : fallback; };
  auto player = engine::MakeShared<OpponentLeaderboardData>(
      number("userID", -1), text("name", "Unknown"), text("country", "??"), text("avatarUrl", ""), int(number("avatarID", 0)));
  const Value& score = data["scoreDetails"];
  // The number shown beside the score, such as checkpoints. Without a challenge, its key isn't known.
  const Value& detail = score[dChallenge ? dChallenge->metaDataKey : ""];
  player->UpdateRank(int(number("position", -1)));
  player->UpdateScore(score["score"].AsLong(), detail.GetKind() == Value::Kind::Long ? detail.AsLong() : -1);
  const Value& car = data["carDetails"];
  constexpr int unknownPI = -1;
  const int performanceIndex = car.Has("pi") ? car["pi"].AsInt() : unknownPI;
  player->SetCarData(KovraEngine::Vehicles::VehicleDescriptor(car["display"].AsText()), performanceIndex);
  return player;
}

void ChallengeInfo::ParseLeaders(const Value& leaders) {
  for (size_t i = 0; i < topPlayers.size(); ++i) topPlayers[i] = ParsePlayerLeaderboardData(leaders[i], DChallenge());
}
void ChallengeInfo::UpdateLeaders(const std::vector<Player>& leaders) {
  for (size_t i = 0; i < topPlayers.size(); ++i) topPlayers[i] = i < leaders.size() ? leaders[i] : nullptr;
}
ChallengeInfo::Player ChallengeInfo::GetTopPlayerLeaderboardData(int64_t userId) const {
  for (const Player& player : topPlayers)
    if (player && player->UserID() == userId) return player;
  return nullptr;
}

void ChallengeInfo::UpdateYourPlayerLeaderboardData(const Value& data) {
  yourLeaderboard = ParsePlayerLeaderboardData(data, DChallenge());
  if (yourLeaderboard) UpdateStanding(yourLeaderboard->Score(), yourLeaderboard->Rank());
  else UpdateStanding(0, noRank);
}
void ChallengeInfo::UpdateYourRank(int newRank) {
  if (yourLeaderboard) yourLeaderboard->UpdateRank(newRank);
  UpdateStanding(Score(), newRank);
}
void ChallengeInfo::UpdateStanding(int64_t newScore, int newRank) {
  constexpr int lastTopRank = 3;
  SetScore(newScore, newRank);
  if (newRank > 0 && newRank <= lastTopRank) DAchievements::Unlock("dailyTop3");
}

Row<DPrize> ChallengeInfo::GetPrize() const {
  const Row<DPrizeTier> tier = Data_Gameplay::ChallengeTiers().Item(TierID()).Get();
  return tier ? tier->GetRewardsForRank(Rank()) : nullptr;
}

// ---- cash

void ChallengeInfo::ParseCashCap(const Value& data) {
  const Value& cap = data["cashCap"];
  cashCap = cap.Has("max") ? cap["max"].AsInt() : DChallenge()->cashCap;
  totalCashCapAwarded = cap["earned"].AsInt();
}

void ChallengeInfo::CopyLocalState(const EventInfo& previous) {
  const auto& previousChallenge = dynamic_cast<const ChallengeInfo&>(previous);
  canEarnCashCurrentRace = previousChallenge.canEarnCashCurrentRace;
  cashCapAwardedThisRace = previousChallenge.cashCapAwardedThisRace;
  CashCapLimitMessageSeen = previousChallenge.CashCapLimitMessageSeen && previousChallenge.RoundNumber() == RoundNumber();
}

bool ChallengeInfo::TryAddToCashCapAwarded(int cash) {
  if (cash < 1 || !canEarnCashCurrentRace) return false;
  cashCapAwardedThisRace += cash;
  return true;
}

// ---- ghosts of the top players

static Row<DServerCall> GhostCall() { return Data_Common::ServerCalls().raceGetChallengeGhosts(); }

bool ChallengeInfo::GetTopPlayersGhostsServerCallInProgress() { return !GhostCall()->CanStartCall(); }

void ChallengeInfo::GetTopPlayersGhosts() {
  auto onReturned = [self = shared_from_this()](Row<DServerCall> item, int error) { self->ParseTopPlayersGhosts(item, error); };
  GhostCall()->Call(Value::Map{{"challengeID", ID()}, {"tierName", TierID()}}, {this, onReturned});
}

static void ParseGhostData(OpponentLeaderboardData& player, const Value& data) {
  Shared<DGhost> ghost = player.Ghost() ? player.Ghost() : engine::MakeShared<DGhost>();
  const std::string id = data["ghostID"].ToText(), address = data["ghostURL"].AsText();
  // It is another run, which has to be downloaded.
  if (ghost->serverReplayID != id || ghost->ghostURL != address) ghost->SetReplay(nullptr);
  ghost->serverReplayID = id;
  ghost->ghostURL = address;
  player.ghostURL = address;
  ghost->userID = player.UserID();
  ghost->userName = data["userDisplayName"].AsText();
  ghost->distance = data["distance"].AsFloat();
  ghost->avatarID = data["avatar"].AsInt();
  ghost->imageURL = data["avatarUrl"].AsText();
  ghost->carData = data["carDetails"].AsText();
  ghost->level = data["levelID"].AsText();
  ghost->ValidateCarData();
  player.SetGhost(ghost);
}

void ChallengeInfo::ParseTopPlayersGhosts(Row<DServerCall> item, int error) {
  if (error != ErrorCode::NO_ERROR) return ShowUnhandledError(item, error);
  if (!ShowGhosts() || ServerSettings::HideChallengeGhosts || !item->ContainsKey("ghostData")) return;
  const std::string level = Race() && Race()->Level() ? Race()->Level()->id : "";
  // If the leaderboard hasn't been loaded yet, this list serves: its entries have the same fields, and the ghosts.
  if (!topPlayers[0]) ParseLeaders(item->GetItem("ghostData"));
  for (const Value& data : item->GetList("ghostData")) {
    if (!data.Has("levelID") || data["levelID"].AsText() != level || !data.Has("userID")) continue;
    for (const Player& player : topPlayers)
      if (player && player->UserID() == data["userID"].AsLong()) ParseGhostData(*player, data);
  }
}
