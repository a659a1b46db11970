// The search for the opponents of a versus race. LoadVersusOpponents asks the server for players. Their recorded drives (ghosts)
// are then downloaded. Computer opponents (AI) fill the other places.
#include "core/RandomNorv.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/OpponentSet.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/Server.h"
#include "game/race/replays/GhostReplay.h"
#include "game/services/AnalyticsUtilities.h"

using engine::Shared, engine::Value;

// ---- the search

static Row<DServerCall> SearchCall() { return Data_Common::ServerCalls().raceGetOpponents_Versus(); }

void VersusInfo::LoadVersusOpponents(delegateLoaded callback) {
  if (!Race()) {
    engine::LogError("LoadVersusOpponents Race is null");
    return callback(nullptr, ErrorCode::USER_DATA_NOT_READY);
  }
  Storage::User().ProgressData().currentRace = Race();
  StopSearching();
  onOpponentsLoadedCallback = std::move(callback);
  const auto onAnswer = [self = shared_from_this()](Row<DServerCall> item, int error) { self->ParseOpponents(item, error); };
  SearchCall()->Call(Value::List{Race()->id, ID(), mode->GetPlayerCarGUID(Race())}, engine::Then(onAnswer), CallRetry::Never);
}

void VersusInfo::StopSearching() {
  ++searchCount;
  onOpponentsLoadedCallback = nullptr;
  const bool isWaiting = !SearchCall()->CanStartCall();
  if (isWaiting) SearchCall()->GetServer().AbortCall(SearchCall());
}

// The callback is cleared before it is called, since it may start the next search.
void VersusInfo::EndSearch(Row<DServerCall> item, int error) {
  const delegateLoaded callback = std::exchange(onOpponentsLoadedCallback, nullptr);
  callback(item, error);
}

void VersusInfo::ParseOpponents(Row<DServerCall> item, int error) {
  if (error != ErrorCode::SUCCESS) return EndSearch(item, error);
  const Value& response = item->GetData();
  if (response.Has("position")) rank = response["position"].AsInt();
  if (response.Has("raceID")) Storage::User().ProgressData().currentRaceServerID = response["raceID"].ToText();

  opponents.assign(mode->numberOfOpponents, nullptr);
  aiOpponentPoints.assign(mode->numberOfOpponents, 0);
  usingAIOpponents = response.Has("airace") && mode->fallbackToAI;
  hasOpponents = usingAIOpponents;
  if (usingAIOpponents) {
    if (response.Has("aiPi")) SetAIPI(response["aiPi"].AsInt());
    FillWithAI();
    return EndSearch(item, error);
  }

  // Ghosts can arrive before all opponents are set up, so the set-up counts as a download, too.
  downloadingOpponents = 1;
  LoadPlayerOpponents(response["opponentOptions"].AsList());
  if (!hasOpponents) return EndSearch(item, ErrorCode::TOURNAMENT_NOT_ENOUGH_OPPONENTS);
  FillWithAI();
  OnDownloadEnded();
}

// ---- players

void VersusInfo::LoadPlayerOpponents(const Value::List& players) {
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

// Adds a player, and begins to download their ghost. Returns false if the data are incomplete, or if it is the player themselves or
// an opponent who takes part already.
bool VersusInfo::SetupPlayerOpponent(const Value& data, int slot) {
  const int64_t userID = data["userID"].AsLong();
  const std::string url = data["url"].AsText();
  const std::string replay = data["id"].ToText();
  if (userID == Storage::User().UserID() || url.empty() || replay.empty()) return false;
  for (const Opponent& other : opponents)
    if (other && other->UserID() == userID) return false;

  const Opponent opponent = engine::MakeShared<OpponentLeaderboardData>(
      userID, /*userName=*/"", data["country"].AsText(), /*avatarURL=*/"", /*avatarID=*/-1);
  opponent->UpdateRank(data["posn"].AsInt());
  opponent->UpdateScore(PointsAt(*this, 0));  // the card of each opponent shows the points for a win
  opponent->ghostURL = url;
  opponents[slot] = opponent;

  ++downloadingOpponents;
  const auto onLoaded = [self = shared_from_this(), search = searchCount](const std::string& loadedUrl, Shared<DGhost> ghost) {
    const bool isCurrentSearch = search == self->searchCount;
    if (isCurrentSearch) self->OnGhostDataLoaded(loadedUrl, ghost);
  };
  KovraEngine::Replays::GhostReplay::LoadAsync(url, replay, engine::Then(onLoaded));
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

// ---- computer opponents

// Fills the places that are left, and tells analytics against whom the player races.
void VersusInfo::FillWithAI() {
  using Analytics::VersusRacerType;
  const VersusRacerType aiType = ShouldAIBeEasy() ? VersusRacerType::Newbie : VersusRacerType::Seeded;
  const bool isFull = std::ranges::all_of(opponents, [](const Opponent& opponent) { return bool(opponent); });
  Analytics::Utilities::versusRacerType = isFull ? VersusRacerType::Human : aiType;

  RandomNorv::InitState();
  for (size_t i = 0; i < opponents.size(); ++i)
    if (!opponents[i]) SetupAIOpponent(int(i));
}

// Returns the points of the performance index by which the cars of computer opponents are worse than the player's.
int VersusInfo::AIHandicap() const {
  if (!ShouldAIBeEasy()) return 0;
  const bool isDuel = mode == Data_Gameplay::Versus().Versus_1v1();
  return isDuel ? 100 : 50;
}

// Draws opponents until one has a car and a character that no other opponent has.
void VersusInfo::SetupAIOpponent(int slot) {
  constexpr int maxDeviation = 10;  // further points by which each car may be better or worse
  constexpr int maxAttempts = 30;   // the set may not have enough different cars of that strength
  const bool serverSetsStrength = AIPI() > AIPI_DEFAULT;
  const int basePI = serverSetsStrength ? AIPI() : mode->GetPlayerCarPI(Race());
  const int handicap = AIHandicap();
  const int points = PointsAt(*this, slot);
  aiOpponentPoints[slot] = points;

  const Row<DOpponentSet> set = Data_Gameplay::OpponentSet().Versus_AI();
  const auto hasSameCar = [&](const Opponent& other) {
    return other && other != opponents[slot] && other->Car() == opponents[slot]->Car();
  };
  for (int attempts = 0; attempts < maxAttempts; ++attempts) {
    const int character = GetUniqueRandomAIIndex(int(set->characters.size()));
    opponents[slot] = OpponentLeaderboardData::GenerateAIOpponent(basePI, *set, character, points,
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
