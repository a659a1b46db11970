/*
 * Turns the server's data about a challenge into the round that is shown, with its race,
 * leaderboard, cash cap, prize and offer. Leaders and the player's own entry go through the same
 * parser, so both treat missing fields alike. The player's entry also sets the event's score and
 * rank, on which the prize lookup and the achievement depend. Cash is counted per race, after
 * RegisterRaceForCashCap has decided whether that race pays.
 */
#include "game/meta/events/ChallengeInfo.h"
#include "game/data/sheets/gameplay/ChallengeTiers.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/meta/events/ChallengeOfferData.h"
#include "game/profile/UserTutorialData.h"
#include "game/services/DAchievements.h"

using engine::Value;

void ChallengeInfo::ParseServerData(const Value& eventData) {
  // Until the player has claimed the prize of the past round, that round is shown.
  const Value& round = eventData.Has("pastRoundWithPrize") ? eventData["pastRoundWithPrize"] : eventData["currentRound"];
  // Without a round, the object keeps all its values.
  if (!round.IsMap()) return;
  LiveEventInfo::ParseServerData(round);
  // Each round has its own road and weather, made from its seed.
  if (DChallenge()->generateTracks && !DChallenge()->races.empty()) SetRaceAndWeather(Seed());
  else SetRace(nullptr);
  tierID = round["tierID"].AsText();
  ParseCashCap(round);
  if (round.Has("leaders")) ParseLeaders(round["leaders"]);
  // If the key is there but holds no entry, the score becomes 0 and the rank noRank, so the player
  // counts as not entered.
  if (round.Has("myBest")) UpdateYourPlayerLeaderboardData(round["myBest"]);
  prizeId = round["prizeID"].AsInt();
  // The offer keeps a reference to this challenge, from which it takes the round's end and number.
  offer = round["offer"].IsMap() ? engine::MakeShared<ChallengeOfferData>(*this) : nullptr;
  if (offer) offer->Parse(round["offer"]);
}

// The player's own ghost isn't copied, since it is loaded before each race.
void ChallengeInfo::CopyLocalState(const EventInfo& previous) {
  const auto& previousChallenge = dynamic_cast<const ChallengeInfo&>(previous);
  // A response can arrive while a race runs, so the new object takes over that race's cash state.
  canEarnCashCurrentRace = previousChallenge.canEarnCashCurrentRace;
  cashCapAwardedThisRace = previousChallenge.cashCapAwardedThisRace;
  // A new round has its own cap, so its message may be shown again.
  CashCapLimitMessageSeen = previousChallenge.CashCapLimitMessageSeen && previousChallenge.RoundNumber() == RoundNumber();
}

bool ChallengeInfo::IsLockedForNewPlayer() const {
  return GameMode() == Data_Gameplay::Challenges().Daily_Distance() && !UserTutorialData::IsDistanceEventUnlocked();
}

// ---- the leaderboard

static constexpr int notSent = -1;  // for numbers that the server's data lacks

// Returns the number that is shown beside the score, such as that of checkpoints. Its key is "checkpointCount", for example.
static int64_t DetailOfScore(const Value& score, Row<DChallenge> challenge) {
  const Value& detail = score[challenge ? challenge->metaDataKey : ""];
  // A missing detail or one that isn't an integer gives -1, which can't be mistaken for a real
  // count of 0.
  return detail.GetKind() == Value::Kind::Long ? detail.AsLong() : notSent;
}

ChallengeInfo::Player ChallengeInfo::ParsePlayerLeaderboardData(const Value& data, Row<::DChallenge> dChallenge) {
  if (!data.IsMap()) return nullptr;
  // The fallbacks apply only if the key is absent. An entry without a name becomes "Unknown", one
  // without a position gets noRank.
  const auto number = [&](const char* key, int64_t fallback) { return data.Has(key) ? data[key].AsLong() : fallback; };
  const auto text = [&](const char* key, const char* fallback) { return data.Has(key) ? data[key].AsText() : fallback; };
  const auto player = engine::MakeShared<OpponentLeaderboardData>(
      number("userID", notSent), text("name", "Unknown"), text("country", "??"), text("avatarUrl", ""), int(number("avatarID", 0)));
  player->UpdateRank(int(number("position", noRank)));

  const Value& score = data["scoreDetails"];
  player->UpdateScore(score["score"].AsLong(), DetailOfScore(score, dChallenge));

  const Value& car = data["carDetails"];
  const int performanceIndex = car.Has("pi") ? car["pi"].AsInt() : notSent;
  player->SetCarData(OpponentLeaderboardData::Descriptor(car["display"].AsText()), performanceIndex);
  return player;
}

void ChallengeInfo::ParseLeaders(const Value& leaders) {
  // Fills all four places; further leaders are ignored. An entry that isn't a map leaves null,
  // which readers of the list have to check.
  for (size_t i = 0; i < topPlayers.size(); ++i) topPlayers[i] = ParsePlayerLeaderboardData(leaders[i], DChallenge());
}

ChallengeInfo::Player ChallengeInfo::GetTopPlayerLeaderboardData(int64_t userId) const {
  for (const Player& player : topPlayers)
    if (player && player->UserID() == userId) return player;
  return nullptr;
}

void ChallengeInfo::UpdateYourPlayerLeaderboardData(const Value& data) {
  yourLeaderboard = ParsePlayerLeaderboardData(data, DChallenge());
  if (yourLeaderboard) SetScoreAndUnlockAchievement(yourLeaderboard->Score(), yourLeaderboard->Rank());
  else SetScoreAndUnlockAchievement(0, noRank);
}

void ChallengeInfo::SetScoreAndUnlockAchievement(int64_t newScore, int newRank) {
  SetScore(newScore, newRank);
  // The lower bound matters: noRank is -1 and would otherwise pass as a top rank.
  const bool isInTop3 = newRank >= 1 && newRank <= 3;
  if (isInTop3) DAchievements::Unlock("dailyTop3");
}

Row<DPrize> ChallengeInfo::GetPrize() const {
  const Row<DPrizeTier> tier = Data_Gameplay::ChallengeTiers().Item(TierID());
  // The tier is null if the sheet lacks this id, and then there is no prize.
  return tier ? tier->GetRewardsForRank(Rank()) : nullptr;
}

// ---- cash

void ChallengeInfo::ParseCashCap(const Value& data) {
  const Value& cap = data["cashCap"];
  // The server's cap takes precedence over the one in the challenge's own data.
  cashCap = cap.Has("max") ? cap["max"].AsInt() : DChallenge()->cashCap;
  totalCashCapAwarded = cap["earned"].AsInt();
}

// Doesn't compare with the cap. With a cap of 5000 and 4900 already paid, a registered race that
// earns 300 counts all 300. The round's total stays at 4900 until the server reports a new one.
// Amounts below 1 also return false, even in a race that pays.
bool ChallengeInfo::TryAddToCashCapAwarded(int cash) {
  if (cash < 1 || !canEarnCashCurrentRace) return false;
  cashCapAwardedThisRace += cash;
  return true;
}

// ---- not called by the game yet

void ChallengeInfo::UpdateLeaders(const std::vector<Player>& leaders) {
  // A shorter list empties the remaining places, so no old leaders stay behind.
  for (size_t i = 0; i < topPlayers.size(); ++i) topPlayers[i] = i < leaders.size() ? leaders[i] : nullptr;
}

void ChallengeInfo::UpdateYourRank(int newRank) {
  if (yourLeaderboard) yourLeaderboard->UpdateRank(newRank);
  // Passes the present score again, since score and rank are set together. A new rank from 1 to 3
  // unlocks the achievement here too.
  SetScoreAndUnlockAchievement(Score(), newRank);
}
