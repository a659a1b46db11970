#include "game/meta/versus/VersusInfo.h"
#include "core/RandomNorv.h"
#include "core/UnbiasedTime.h"
#include "core/extensions/DateTimeHelpers.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/VersusRaces.h"
#include "game/data/versus/RespectPoints.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"

using engine::Value;

// ---- server responses

void VersusInfo::ParseServerData(const Value& versusData) {
  EventInfo::ParseServerData(versusData);
  ParseRound(versusData);
  SetRace(nullptr);  // SetInitialVersusRace chooses the new race
  ParseStanding(versusData);
  ParseLeagueImages(versusData["leagues"]);
}

void VersusInfo::ParseRound(const Value& versusData) {
  ReadIfPresent(versusData, "eventRoundID", roundNumber);
  const int64_t start = versusData["eventStart"].AsLong();
  const int64_t end = versusData["eventEnd"].AsLong();
  if (start <= 0 || end <= 0) return;  // the round has no times
  const int64_t expires = DateTimeHelpers::UnixTimeToTicks(end);
  SetStartEndTimes(DateTimeHelpers::UnixTimeToTicks(start), expires, /*timeNextStarts=*/expires);
}

void VersusInfo::ParseStanding(const Value& versusData) {
  if (versusData.Has("highestFlag")) highestFlaggedLeague = versusData["highestFlag"].AsText();
  else highestFlaggedLeague = mode->leagues.empty() ? "" : mode->leagues[0]->id;

  if (versusData.Has("league")) {
    score = versusData["score"].AsLong();
    rank = versusData["rank"].AsInt();
    scoreChange = rankChange = 0;
    SetLeagues(versusData);
  } else {
    static const std::string firstLeague = "Versus_4p_League01";  // modes without this league fall back to their own first league
    engine::LogWarning("No League in Versus Data - Defaulting to " + firstLeague);
    score = 0;
    rank = -1;
    SetLeague(FindLeagueOrFirst(firstLeague));
  }
}

void VersusInfo::UpdateRaceEndVersusData(const Value& versusData) {
  if (versusData.Has("change")) scoreChange = versusData["change"].AsLong();
  if (versusData.Has("score")) score = versusData["score"].AsLong();
  if (versusData.Has("rank")) {
    const int previousRank = std::exchange(rank, versusData["rank"].AsInt());
    const bool hadRank = previousRank != -1;
    rankChange = hadRank ? rank - previousRank : 0;
  }
  SetLeagues(versusData);
}

// A player without a league belongs to the first one. The best league and the prize stay as they are unless the server sends them.
void VersusInfo::SetLeagues(const Value& versusData) {
  SetLeague(FindLeagueOrFirst(versusData["league"].AsText()));
  const std::string& best = versusData["bestLeague"].AsText();
  if (!best.empty()) bestLeague = FindLeagueOrFirst(best);
  const std::string& pendingPrize = versusData["pendingPrizeLeague"].AsText();
  if (!pendingPrize.empty()) pendingPrizeLeague = FindLeagueOrFirst(pendingPrize);
}

void VersusInfo::SetLeague(Row<DVersusLeague> league) {
  currentLeague = league;
  currentLeagueIndex = mode->GetLeagueIndex(league);
  tierID = league ? league->id : "";  // events call a league a tier
}

Row<DVersusLeague> VersusInfo::FindLeagueOrFirst(const std::string& id) const {
  return mode->GetLeague(id, /*allowFallback=*/true);
}

void VersusInfo::ParseLeagueImages(const Value& leagues) {
  for (const Value& league : leagues.AsList()) {
    const std::string& id = league["id"].AsText();
    const std::string& address = league["image"].AsText();
    if (!address.empty()) leagueImages[id] = RemoteImageDatabase::Get(id, address, imagesFolderName);
  }
}

// ---- leagues and points

RemoteImageDatabase::Item VersusInfo::LeagueImage(const std::string& league) const {
  const auto found = leagueImages.find(league);
  return found == leagueImages.end() ? nullptr : found->second;
}

int64_t VersusInfo::PointsFor(int position) const { return RespectPoints::Gained(GetPointsPerPosition(), position, score); }

bool VersusInfo::HasLeagueChanged() const {
  return mode->GetLeagueByScore(int(Score())) != mode->GetLeagueByScore(int(Score() - scoreChange));
}

// ---- the choice of the next race

void VersusInfo::SetInitialVersusRace() {
  const int fromSeed = int(uint32_t(UnbiasedTime::Now()));  // the lower half of the time: different for each race
  const Row<DRace> chosen = GetRaceFromSeed(fromSeed);
  if (chosen) ChooseWeather(fromSeed, chosen);
  SetRace(chosen);
}

// Returns the tutorialIndex of the tutorial's next versus race; nullopt if both were driven.
static std::optional<int> NextTutorialIndex() {
  const auto isDriven = [](Tutorial race) {
    return Storage::User().TutorialData().GetTutorialProgress(race) >= VersusStep::OpenCase;
  };
  if (!isDriven(Tutorial::VersusRace1)) return 1;
  if (!isDriven(Tutorial::VersusRace2)) return 2;
  return {};
}

static Row<DRace> FindTutorialRace(const std::vector<Row<DRace>>& races, int tutorialIndex) {
  const auto found = std::ranges::find(races, tutorialIndex, [](Row<DRace> race) { return race->tutorialIndex; });
  return found == races.end() ? nullptr : *found;
}

// Draws a race. If it is the previous race, draws again, so that the same race rarely comes twice in a row.
static Row<DRace> DrawRace(const std::vector<Row<DRace>>& races, Row<DRace> previous, int fromSeed) {
  const int count = int(races.size());
  RandomNorv::InitState(fromSeed);
  int index = RandomNorv::Range(0, count);
  if (races[index] == previous) {
    const int offset = 1 + RandomNorv::Range(0, count);  // with an offset of `count`, the race stays the same
    index = (index + offset) % count;
  }
  return races[index];
}

Row<DRace> VersusInfo::GetRaceFromSeed(int fromSeed) {
  const std::string previousKey = "prevRace_" + ID();
  const Row<DRace> previous = Data_Gameplay::VersusRaces().Item(Storage::Get(previousKey, "")).Get();
  const Row<DVersusLeague> league = FindLeagueOrFirst(TierID());
  if (!league || league->races.empty()) return previous;

  const std::optional<int> tutorialIndex = NextTutorialIndex();
  const Row<DRace> next =
      tutorialIndex ? FindTutorialRace(league->races, *tutorialIndex) : DrawRace(league->races, previous, fromSeed);
  if (!next) return previous;
  Storage::Set(previousKey, next->id);
  return next;
}

// ---- not called by the game yet

bool VersusInfo::IsCurrentLeagueFlagged() const {
  const Row<DVersusLeague> flagged = mode->GetLeague(highestFlaggedLeague);
  return flagged && mode->GetLeagueIndex(flagged) >= currentLeagueIndex;
}
void VersusInfo::SetLeagueBonusClaimed(delegateLoaded callback) {
  const auto onAnswer = [self = shared_from_this(), callback](Row<DServerCall> item, int error) {
    if (error == ErrorCode::SUCCESS) self->highestFlaggedLeague = item->GetItem("highestFlag").AsText();
    callback(item, error);
  };
  Data_Common::ServerCalls().profileVersusFlag()->Call(Value::List{ID(), TierID()}, engine::Then(onAnswer));
}
