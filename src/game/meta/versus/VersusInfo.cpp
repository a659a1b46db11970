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

void VersusInfo::SetLeague(Row<DVersusLeague> league) {
  currentLeague = league;
  currentLeagueIndex = mode->GetLeagueIndex(league);
  tierID = league ? league->id : "";  // events call a league a tier
}

// Leagues that the server doesn't send stay as they are.
void VersusInfo::SetLeagues(const Value& versusData) {
  if (versusData.Has("league")) SetLeague(FindLeague(versusData["league"]));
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
    SetLeagues(versusData);
  } else {
    static const std::string firstLeague = "Versus_4p_League01";  // modes without this league fall back to their own first league
    engine::LogWarning("No League in Versus Data - Defaulting to " + firstLeague);
    score = 0;
    rank = -1;
    SetLeague(mode->GetLeague(firstLeague, /*allowFallback=*/true));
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
  SetLeagues(versusData);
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
  const int fromSeed = int(uint32_t(UnbiasedTime::Now()));  // the lower half of the time: different for each race
  const Row<DRace> chosen = GetRaceFromSeed(fromSeed);
  if (chosen) ChooseWeather(fromSeed, chosen);
  SetRace(chosen);
}

// Returns the tutorialIndex of the tutorial's next versus race; empty if both were driven.
static std::optional<int> NextTutorialRace() {
  const auto isDriven = [](Tutorial race) {
    return Storage::User().TutorialData().GetTutorialProgress(race) >= VersusStep::OpenCase;
  };
  if (!isDriven(Tutorial::VersusRace1)) return 1;
  if (!isDriven(Tutorial::VersusRace2)) return 2;
  return {};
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

// Also remembers the race, so that the next call avoids it.
Row<DRace> VersusInfo::GetRaceFromSeed(int fromSeed) {
  const std::string previousKey = "prevRace_" + ID();
  const Row<DRace> previous = Data_Gameplay::VersusRaces().Item(Storage::Get(previousKey, "")).Get();
  const Row<DVersusLeague> league = mode->GetLeague(TierID(), /*allowFallback=*/true);
  if (!league || league->races.empty()) return previous;

  Row<DRace> next;
  if (const std::optional<int> tutorialRace = NextTutorialRace()) {
    const auto found = std::ranges::find(league->races, *tutorialRace, [](Row<DRace> race) { return race->tutorialIndex; });
    if (found == league->races.end()) return previous;
    next = *found;
  } else {
    next = DrawRace(league->races, previous, fromSeed);
  }
  Storage::Set(previousKey, next->id);
  return next;
}
