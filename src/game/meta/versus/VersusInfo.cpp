#include "game/meta/versus/VersusInfo.h"
#include "core/RandomNorv.h"
#include "core/UnbiasedTime.h"
#include "core/extensions/CoreExtensions.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/OpponentSet.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/gameplay/VersusRaces.h"
#include "game/data/versus/RespectPoints.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/Server.h"
#include "game/race/replays/GhostReplay.h"
#include "game/services/AnalyticsUtilities.h"

using Analytics::Utilities, Analytics::VersusRacerType;
using engine::Shared, engine::Value;

// ---- server responses

void VersusInfo::SetLeague(Row<DVersusLeague> league) {
  currentLeague = league;
  currentLeagueIndex = mode->GetLeagueIndex(league);
  tierID = league ? league->id : "";
}

void VersusInfo::SetTier(const Value& versusData) {
  SetLeague(FindLeague(versusData["league"]));
  if (!versusData["bestLeague"].AsText().empty()) bestLeague = FindLeague(versusData["bestLeague"]);
  if (!versusData["pendingPrizeLeague"].AsText().empty()) pendingPrizeLeague = FindLeague(versusData["pendingPrizeLeague"]);
}

void VersusInfo::ParseServerData(const Value& versusData) {
  EventInfo::ParseServerData(versusData);
  const int64_t start = versusData["eventStart"].AsLong();
  const int64_t end = versusData["eventEnd"].AsLong();
  if (start > 0 && end > 0) {
    const int64_t expires = DateTimeHelpers::UnixTimeToTicks(end);
    SetStartEndTimes(DateTimeHelpers::UnixTimeToTicks(start), expires, /*timeNextStarts=*/expires);
  }
  SetRace(nullptr);
  if (versusData.Has("eventRoundID")) roundNumber = versusData["eventRoundID"].AsInt();
  if (versusData.Has("highestFlag")) highestFlaggedLeague = versusData["highestFlag"].AsText();
  else highestFlaggedLeague = mode->leagues.empty() ? "" : mode->leagues[0]->id;
  if (versusData.Has("league")) {
    score = versusData["score"].AsLong();
    rank = versusData["rank"].AsInt();
    scoreChange = rankChange = 0;
    SetTier(versusData);
  } else {
    engine::LogWarning("No League in Versus Data - Defaulting to Versus_4p_League01");
    score = 0;
    rank = -1;
    SetLeague(mode->GetLeague("Versus_4p_League01", /*allowFallback=*/true));
  }
  ParseLeagueImages(versusData["leagues"]);
}

void VersusInfo::ParseLeagueImages(const Value& leagues) {
  for (const Value& league : leagues.AsList())
    if (const std::string& address = league["image"].AsText(); !address.empty())
      leagueImages[league["id"].AsText()] = RemoteImageDatabase::Get(league["id"].AsText(), address, imagesFolderName);
}

RemoteImageDatabase::Item VersusInfo::LeagueImage(const std::string& league) const {
  const auto found = leagueImages.find(league);
  return found == leagueImages.end() ? nullptr : found->second;
}

int64_t VersusInfo::PointsFor(int position) const { return RespectPoints::Gained(GetPointsPerPosition(), position, score); }

void VersusInfo::UpdateRaceEndVersusData(const Value& versusData) {
  if (versusData.Has("change")) scoreChange = versusData["change"].AsLong();
  if (versusData.Has("score")) score = versusData["score"].AsLong();
  if (versusData.Has("rank")) {
    const int previousRank = std::exchange(rank, versusData["rank"].AsInt());
    rankChange = previousRank == -1 ? 0 : rank - previousRank;
  }
  SetTier(versusData);
}

bool VersusInfo::HasLeagueChanged() const {
  return mode->GetLeagueByScore(int(Score())) != mode->GetLeagueByScore(int(Score() - scoreChange));
}

bool VersusInfo::IsCurrentLeagueFlagged() const {
  const Row<DVersusLeague> flagged = mode->GetLeague(highestFlaggedLeague, /*allowFallback=*/false);
  return flagged && mode->GetLeagueIndex(flagged) >= currentLeagueIndex;
}
void VersusInfo::SetLeagueBonusClaimed(delegateLoaded callback) {
  Data_Common::ServerCalls().profileVersusFlag()->Call(
      Value::List{ID(), TierID()}, engine::To(this, [this, callback](Row<DServerCall> item, int error) {
        if (error == ErrorCode::SUCCESS) highestFlaggedLeague = item->GetItem("highestFlag").AsText();
        callback(item, error);
      }));
}

// ---- the race

void VersusInfo::SetInitialVersusRace() {
  const int fromSeed = int(uint32_t(UnbiasedTime::Now()));
  const Row<DRace> chosen = GetRaceFromSeed(fromSeed);
  if (chosen) ChooseWeather(fromSeed, chosen);
  SetRace(chosen);
}

// Returns which of the tutorial's versus races comes next: 1, 2, or 0 if both were driven.
static int NextTutorialRace() {
  const auto isDriven = [](Tutorial race) {
    return Storage::User().TutorialData().GetTutorialProgress(race) >= VersusStep::OpenCase;
  };
  if (!isDriven(Tutorial::VersusRace1)) return 1;
  return isDriven(Tutorial::VersusRace2) ? 0 : 2;
}

// If the draw gives the previous race, draws once more. So the same race rarely comes twice in a row.
static Row<DRace> DrawRace(const std::vector<Row<DRace>>& races, Row<DRace> previous, int fromSeed) {
  const int count = int(races.size());
  RandomNorv::InitState(fromSeed);
  int index = RandomNorv::Range(0, count);
  if (races[index] == previous) index = (index + RandomNorv::Range(0, count) + 1) % count;
  return races[index];
}

Row<DRace> VersusInfo::GetRaceFromSeed(int fromSeed) {
  const std::string previousKey = "prevRace_" + ID();
  const Row<DRace> previous = Data_Gameplay::VersusRaces().Item(Storage::Get(previousKey, "")).Get();
  const Row<DVersusLeague> league = mode->GetLeague(TierID(), /*allowFallback=*/true);
  if (!league || league->races.empty()) return previous;

  Row<DRace> next;
  if (const int tutorialRace = NextTutorialRace()) {
    const auto found = std::ranges::find(league->races, tutorialRace, [](Row<DRace> race) { return race->tutorialIndex; });
    if (found == league->races.end()) return previous;
    next = *found;
  } else {
    next = DrawRace(league->races, previous, fromSeed);
  }
  Storage::Set(previousKey, next->id);
  return next;
}

// ---- the opponents

static Row<DServerCall> SearchCall() { return Data_Common::ServerCalls().raceGetOpponents_Versus(); }

void VersusInfo::LoadVersusOpponents(delegateLoaded callback) {
  if (!Race()) {
    engine::LogError("LoadVersusOpponents Race is null");
    return callback(nullptr, ErrorCode::USER_DATA_NOT_READY);
  }
  Storage::User().ProgressData().currentRace = Race();
  StopSearching();
  onOpponentsLoadedCallback = std::move(callback);
  SearchCall()->Call(Value::List{Race()->id, ID(), mode->GetPlayerCarGUID(Race())}, engine::To<&VersusInfo::ParseOpponents>(this),
      /*allowRetry=*/false);
}

void VersusInfo::StopSearching() {
  ++searchCount;
  onOpponentsLoadedCallback = nullptr;
  if (!SearchCall()->CanStartCall()) SearchCall()->GetServer().AbortCall(SearchCall());
}

void VersusInfo::EndSearch(Row<DServerCall> item, int error) { std::exchange(onOpponentsLoadedCallback, nullptr)(item, error); }

void VersusInfo::ParseOpponents(Row<DServerCall> item, int error) {
  if (error != ErrorCode::SUCCESS) return EndSearch(item, error);
  const Value& response = item->GetData();
  usingAIOpponents = hasOpponents = false;
  opponents.assign(mode->numberOfOpponents, nullptr);
  aiOpponentPoints.assign(mode->numberOfOpponents, 0);
  if (response.Has("position")) rank = response["position"].AsInt();
  if (response.Has("raceID")) Storage::User().ProgressData().currentRaceServerID = response["raceID"].ToText();

  if (response.Has("airace") && mode->fallbackToAI) {
    if (response.Has("aiPi")) SetAIPI(response["aiPi"].AsInt());
    usingAIOpponents = hasOpponents = true;
    FillWithAI();
    return EndSearch(item, error);
  }
  LoadPlayerOpponents(response["opponentOptions"].AsList());
  if (!hasOpponents) return EndSearch(item, ErrorCode::TOURNAMENT_NOT_ENOUGH_OPPONENTS);
  Utilities::versusRacerType = VersusRacerType::Human;
  FillWithAI();
  OnDownloadEnded();  // of this function itself
}

// Ghosts can be loaded before this returns. So the caller counts as another download, which ends when all opponents are set up.
void VersusInfo::LoadPlayerOpponents(const Value::List& players) {
  downloadingOpponents = 1;
  for (size_t i = 0; i < std::min(players.size(), opponents.size()); ++i)
    if (SetupPlayerOpponent(players[i], int(i))) hasOpponents = true;
}

static int PointsAt(const VersusInfo& versus, int index) {
  const std::vector<int> points = versus.GetPointsPerPosition();
  if (points.empty()) {
    engine::LogError("VersusInfo: the league pays no points, using default 100");
    return 100;
  }
  return size_t(index) < points.size() ? points[index] : 0;
}

bool VersusInfo::SetupPlayerOpponent(const Value& data, int slot) {
  const int64_t userID = data["userID"].AsLong();
  const std::string url = data["url"].AsText();
  const std::string replay = data["id"].ToText();
  if (userID == Storage::User().UserID() || url.empty() || replay.empty()) return false;
  for (const Opponent& other : opponents)
    if (other && other->UserID() == userID) return false;
  const Opponent opponent = engine::MakeShared<OpponentLeaderboardData>(
      userID, /*userName=*/"", data["country"].AsText(), /*avatarURL=*/"", /*avatarID=*/-1);
  opponents[slot] = opponent;
  opponent->UpdateRank(data["posn"].AsInt());
  opponent->UpdateScore(PointsAt(*this, 0));  // each player is shown with the points for a win
  opponent->ghostURL = url;
  ++downloadingOpponents;
  auto onLoaded = [this, searchNumber = searchCount](const std::string& loadedUrl, Shared<DGhost> ghost) {
    if (searchNumber == searchCount) OnGhostDataLoaded(loadedUrl, ghost);
  };
  KovraEngine::Replays::GhostReplay::LoadAsync(url, replay, engine::To(this, onLoaded));
  return true;
}

void VersusInfo::OnGhostDataLoaded(const std::string& url, Shared<DGhost> ghost) {
  if (ghost) {
    const auto owner = std::ranges::find_if(opponents, [&](const Opponent& o) { return o && o->ghostURL == url && !o->Ghost(); });
    if (owner != opponents.end()) (*owner)->SetGhost(ghost);
  }
  OnDownloadEnded();
}

void VersusInfo::OnDownloadEnded() {
  --downloadingOpponents;
  if (downloadingOpponents > 0) return;
  const auto lacksGhost = [](const Opponent& opponent) {
    const bool isPlayer = opponent && opponent->UserID() > 0;
    return isPlayer && !opponent->Ghost();
  };
  if (std::ranges::any_of(opponents, lacksGhost)) hasOpponents = false;
  EndSearch(/*item=*/nullptr, ErrorCode::SUCCESS);
}

void VersusInfo::FillWithAI() {
  RandomNorv::InitState();
  for (size_t i = 0; i < opponents.size(); ++i)
    if (!opponents[i]) SetupAIOpponent(int(i));
}

void VersusInfo::SetupAIOpponent(int slot) {
  // In points of the performance index
  constexpr int duelHandicap = 100, raceHandicap = 50, maxDeviation = 10;
  const Row<DOpponentSet> set = Data_Gameplay::OpponentSet().Versus_AI();
  const bool isDuel = mode == Data_Gameplay::Versus().Versus_1v1();
  int handicap = 0;  // by how much the opponents' cars are worse than the player's
  if (ShouldAIBeEasy()) handicap = isDuel ? duelHandicap : raceHandicap;
  Utilities::versusRacerType = ShouldAIBeEasy() ? VersusRacerType::Newbie : VersusRacerType::Seeded;
  const int playerPI = AIPI() > AIPI_DEFAULT ? AIPI() : mode->GetPlayerCarPI(Race());
  const int points = PointsAt(*this, slot);
  aiOpponentPoints[slot] = points;
  const auto hasSameCar = [&](const Opponent& other) {
    return other && other != opponents[slot] && other->Car() == opponents[slot]->Car();
  };
  constexpr int maxAttempts = 30;  // the set may not have enough different cars of that strength
  for (int attempts = 0; attempts < maxAttempts; ++attempts) {
    const int character = GetUniqueRandomAIIndex(int(set->characters.size()));
    opponents[slot] = OpponentLeaderboardData::GenerateAIOpponent(playerPI, *set, character, points,
        /*minRelativePI=*/-handicap - maxDeviation, /*maxRelativePI=*/-handicap + maxDeviation);
    if (std::ranges::none_of(opponents, hasSameCar)) break;
  }
}

int VersusInfo::GetUniqueRandomAIIndex(int range) const {
  constexpr int maxAttempts = 50;  // the set may not have enough characters
  int index = 0;
  const auto hasSameCharacter = [&](const Opponent& other) { return other && other->CharacterIndex == index; };
  for (int attempts = 0; attempts < maxAttempts; ++attempts) {
    index = RandomNorv::Range(0, range);
    if (std::ranges::none_of(opponents, hasSameCharacter)) break;
  }
  return index;
}
