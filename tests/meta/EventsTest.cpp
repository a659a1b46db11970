#include "core/UnbiasedTime.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/events/LadderEvents.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/series/Series.h"
#include "game/meta/events/ChallengeOfferData.h"
#include "game/meta/events/EventInfos.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/services/DAchievements.h"
#include "tests/World.h"

using engine::Clock, engine::Value;

namespace {
constexpr int64_t openingTime = 1'700'000'000;  // Unix seconds

void GoTo(int64_t secondsAfterOpening) {
  UnbiasedTime::ApplyCustomTimeOffset(Clock::UnixEpoch + (openingTime + secondsAfterOpening) * Clock::TicksPerSecond);
}

struct Events : testing::Test {
  Events() {
    Clock::SetUtcTicks(Clock::UnixEpoch + openingTime * Clock::TicksPerSecond);  // the device's clock
    GoTo(0);                                                                     // the server's clock
  }
  ~Events() { Clock::FollowSystemClock(); }
};
}  // namespace

static const Value tenHourRound = Value::Map{{"eventRoundID", 3}, {"eventStart", openingTime}, {"eventEnd", openingTime + 36000},
    {"nextRound", openingTime + 72000}, {"seed", 5}};

TEST_F(Events, ARoundRunsByTheServersClock) {
  LadderEventInfo event(Data_Events::LadderEvents().Item(0));
  event.ParseServerData(tenHourRound);
  const struct {
    int64_t second;
    bool isInProgress;
    bool expiresSoon;
    float remainingTime;  // s
  } cases[] = {
      {60, true, false, 35940},
      {32399, true, false, 3601},
      {32401, true, true, 3599},
      {36000, false, true, 0},
  };
  for (auto& [second, isInProgress, expiresSoon, remainingTime] : cases) {
    SCOPED_TRACE(second);
    GoTo(second);
    EXPECT_EQ(event.IsInProgress(), isInProgress);
    EXPECT_EQ(event.HasEnded(), !isInProgress);
    EXPECT_EQ(event.ExpiresSoon(), expiresSoon);
    EXPECT_EQ(event.TimeRemainingInSeconds(), remainingTime);
  }
  event.ParseServerData(nullptr);  // the event is over
  EXPECT_FALSE(event.IsInProgress());
  EXPECT_EQ(event.TimeRemainingInSeconds(), 0);
}

TEST_F(Events, DataIsRefreshedEveryHalfAnHour) {
  LadderEventInfo event(Data_Events::LadderEvents().Item(0));
  event.ParseServerData(tenHourRound);
  EXPECT_TRUE(event.RequiresRefresh()) << "the first answer brings only the times";
  event.ParseServerData(tenHourRound);
  GoTo(1799);
  EXPECT_FALSE(event.RequiresRefresh());
  GoTo(1801);
  EXPECT_TRUE(event.RequiresRefresh());
  event.SetAsRefreshing();
  EXPECT_FALSE(event.RequiresRefresh());
  event.ParseServerData(nullptr);
  EXPECT_TRUE(event.RequiresRefresh()) << "the event is over";
}

TEST_F(Events, ARaceThatOutlastsItsRoundDoesNotCount) {
  LadderEventInfo event(Data_Events::LadderEvents().Item(0));
  auto round = [](int number, int64_t start) {
    return Value::Map{{"eventRoundID", number}, {"eventStart", openingTime + start}, {"eventEnd", openingTime + start + 600}};
  };
  event.ParseServerData(round(5, 0));
  event.SetEventRaceStarted();
  EXPECT_FALSE(event.DidEventEndWhileRacing());
  GoTo(700);
  EXPECT_TRUE(event.DidEventEndWhileRacing());
  event.ParseServerData(round(6, 650));
  EXPECT_TRUE(event.DidEventEndWhileRacing()) << "the next round has its own result";
  event.ResetLastRace();
  EXPECT_FALSE(event.DidEventEndWhileRacing());
}

static Value LeaderboardEntry(int position, int userID, int score) {
  return Value::Map{{"position", position}, {"userID", userID}, {"name", "Ada"},
      {"scoreDetails", Value::Map{{"score", score}, {"checkpointCount", 4}}}};
}

// A challenge with three leaders, in which the player has the fifth rank.
struct RankedChallenge : Events {
  static constexpr int playerID = 24;
  ChallengeInfo challenge{Data_Gameplay::Challenges().Daily_Distance()};

  RankedChallenge() {
    challenge.ParseServerData(Value::Map{{"currentRound",
        Value::Map{{"eventRoundID", 9}, {"eventStart", openingTime}, {"eventEnd", openingTime + 3600},
            {"tierID", "Daily_Distance_Tier01"},
            {"leaders", Value::List{LeaderboardEntry(1, 21, 9000), LeaderboardEntry(2, 22, 8000), LeaderboardEntry(3, 23, 7000)}},
            {"myBest", LeaderboardEntry(5, playerID, 6000)}}}});
  }
};

TEST_F(RankedChallenge, KnowsThePlayersResult) {
  EXPECT_TRUE(challenge.HasEnteredEvent());
  EXPECT_EQ(challenge.Rank(), 5);
  EXPECT_EQ(challenge.Score(), 6000);
  EXPECT_EQ(challenge.GetPrize()->caseID, "Challenge_Prize04");
}

TEST_F(RankedChallenge, ListsTheLeaders) {
  EXPECT_TRUE(challenge.TopPlayers()[2]);
  EXPECT_FALSE(challenge.TopPlayers()[3]) << "the server has sent only three leaders";
  EXPECT_TRUE(challenge.GetTopPlayerLeaderboardData(22));
  EXPECT_FALSE(challenge.GetTopPlayerLeaderboardData(playerID)) << "the player isn't one of them";
}

TEST_F(RankedChallenge, DecidesWhichDetailOfAScoreIsShown) {
  EXPECT_EQ(challenge.GetTopPlayerLeaderboardData(22)->Meta(), 4) << "in this challenge, it is checkpointCount";
  EXPECT_EQ(ChallengeInfo::ParsePlayerLeaderboardData(LeaderboardEntry(1, 21, 9000), nullptr)->Meta(), -1)
      << "without a challenge, no detail is chosen";
}

TEST_F(RankedChallenge, ReachingTheTopThreeIsAnAchievement) {
  EXPECT_FALSE(DAchievements::IsUnlocked("dailyTop3"));
  challenge.UpdateYourPlayerLeaderboardData(LeaderboardEntry(3, playerID, 7500));
  EXPECT_EQ(challenge.Rank(), 3);
  EXPECT_EQ(challenge.LastRank(), 5);
  EXPECT_TRUE(DAchievements::IsUnlocked("dailyTop3"));
}

// Players see the remaining time in red during the last tenth of a round.
TEST_F(Events, ExpireSoonInTheirLastTenth) {
  ChallengeInfo challenge(Data_Gameplay::Challenges().Daily_Distance());
  EXPECT_FALSE(challenge.ExpiresSoon()) << "before the server has sent the times";
  challenge.ParseServerData(
      Value::Map{{"currentRound", Value::Map{{"eventRoundID", 9}, {"eventStart", openingTime}, {"eventEnd", openingTime + 1000}}}});
  for (const auto& [time, expiresSoon] : {std::pair{0, false}, {890, false}, {910, true}, {1100, true}}) {
    GoTo(time);
    EXPECT_EQ(challenge.ExpiresSoon(), expiresSoon) << time;
  }
}

TEST_F(Events, TheSeedOfAChallengeChoosesItsRace) {
  ChallengeInfo current(Data_Gameplay::Challenges().Daily_Distance()), past(current.GameMode());
  current.ParseServerData(Value::Map{{"currentRound", Value::Map{{"eventRoundID", 9}, {"seed", 11}}}});
  past.ParseServerData(Value::Map{
      {"pastRoundWithPrize", Value::Map{{"eventRoundID", 9}, {"seed", 11}, {"prizeID", 3}}}, {"currentRound", Value::Map()}});
  ASSERT_TRUE(current.Race());
  EXPECT_EQ(past.Race(), current.Race());
  EXPECT_TRUE(past.HasPrize());
  EXPECT_FALSE(current.Race()->colorGradeOverride.empty()) << "the seed also chooses the weather";
}

TEST_F(Events, AChallengePaysCashUntilItsCapIsReached) {
  ChallengeInfo challenge(Data_Gameplay::Challenges().Daily_Distance());
  challenge.ParseCashCap(Value::Map{{"cashCap", Value::Map{{"max", 500}, {"earned", 300}}}});
  EXPECT_FALSE(challenge.TryAddToCashCapAwarded(50)) << "no race has started";
  challenge.RegisterRaceForCashCap();
  EXPECT_TRUE(challenge.TryAddToCashCapAwarded(50));
  EXPECT_TRUE(challenge.TryAddToCashCapAwarded(200)) << "the race that reaches the cap is paid in full";
  EXPECT_FALSE(challenge.TryAddToCashCapAwarded(0));
  EXPECT_EQ(challenge.CashCapAwardedThisRace(), 250);
  challenge.ParseCashCap(Value::Map{{"cashCap", Value::Map{{"max", 500}, {"earned", 500}}}});
  challenge.RegisterRaceForCashCap();
  EXPECT_FALSE(challenge.TryAddToCashCapAwarded(50));
}

TEST_F(Events, EachDayAChallengeHasItsOwnWeather) {
  const auto weatherOn = [](int day, int seed) {
    ChallengeInfo challenge(Data_Gameplay::Challenges().Daily_Distance_Siberia());  // each server answer creates a new object
    challenge.ParseServerData(Value::Map{{"currentRound", Value::Map{{"eventRoundID", day}, {"seed", seed}}}});
    return challenge.Race()->colorGradeOverride;
  };
  std::set<std::string> weathers;
  for (int day = 1; day <= 14; ++day) weathers.insert(weatherOn(day, 100 + day));
  EXPECT_EQ(weathers.size(), 3u) << "Siberia has three kinds of weather";
}

TEST_F(Events, AnOfferEndsBeforeItsChallenge) {
  ChallengeInfo challenge(Data_Gameplay::Challenges().Daily_Distance());
  constexpr int challengeEnd = 3500;  // s, as all times here
  constexpr int margin = 300;         // between the end of the offer and that of the challenge
  const struct {
    int offerEnd;
    int expiry;
  } cases[] = {{1800, 1800}, {3600, challengeEnd - margin}};
  for (auto& [offerEnd, expiry] : cases) {
    const Value offer = Value::Map{{"offerName", "o"}, {"offerStart", openingTime}, {"offerEnd", openingTime + offerEnd}};
    challenge.ParseServerData(Value::Map{{"currentRound",
        Value::Map{{"eventRoundID", 9}, {"eventStart", openingTime}, {"eventEnd", openingTime + challengeEnd}, {"offer", offer}}}});
    GoTo(expiry - 1);
    EXPECT_FALSE(challenge.Offer()->IsExpired()) << offerEnd;
    GoTo(expiry);
    EXPECT_TRUE(challenge.Offer()->IsExpired()) << offerEnd;
  }
}

TEST_F(Events, AChallengesOfferOpensByItselfOnce) {
  ChallengeInfo challenge(Data_Gameplay::Challenges().Daily_Distance());
  // Offers are recognised by their title, which contains the required position. The last offer has another position, so it counts
  // as new.
  for (auto [position, hasOpened] : {std::pair{50, false}, {50, true}, {10, false}}) {
    const Value details = Value::Map{{"copy", "LeaderboardOffer_Daily_Distance"}, {"positionRequired", position},
        {"description", "LeaderboardOffer_description"}, {"additional", "LeaderboardOffer_cards"}};
    challenge.ParseServerData(
        Value::Map{{"currentRound", Value::Map{{"eventRoundID", 9}, {"offer", Value::Map{{"details", details}}}}}});
    EXPECT_EQ(challenge.Offer()->IsOfferPopupAknowledged(), hasOpened) << challenge.Offer()->Title();
    challenge.Offer()->AcknowledgeOfferPopup();
    EXPECT_FALSE(challenge.Offer()->Description().empty());
    EXPECT_FALSE(challenge.Offer()->Additional().empty());
  }
}

TEST_F(Events, ASeriesOpensChapterByChapter) {
  const Row<DSpecialEvent> series = Data_Series::Series().HeroEscort();
  SpecialEventInfo event(series);
  const auto& first = series->rounds[0];
  const int races = int(first->races.size());
  const struct {
    int completedRaces;
    int round;
    int race;
  } cases[] = {{0, 0, 0}, {2, 0, 2}, {races, 1, 0}};
  for (auto& [completedRaces, round, race] : cases) {
    event.ParseServerData(Value::Map{{"instanceID", 1}, {"startDate", openingTime}, {"endDate", openingTime + 900'000},
        {"roundLength", 1000}, {"progress", Value::Map{{first->id, Value::Map{{"userProgress", completedRaces}}}}}});
    EXPECT_EQ(event.CurrentRoundIndex(), round) << completedRaces << " completed races";
    EXPECT_EQ(event.CurrentRaceIndex(), race) << completedRaces << " completed races";
  }
}

TEST_F(Events, ARoundOfASeriesIsCompleteAfterItsLastRace) {
  const Row<DSpecialEvent> series = Data_Series::Series().HeroEscort();
  SpecialEventInfo event(series);
  Value progress;  // the first two rounds are complete
  for (int round = 0; round < 2; ++round)
    progress.Set(series->rounds[size_t(round)]->id, Value::Map{{"userProgress", int(series->rounds[size_t(round)]->races.size())}});
  event.ParseServerData(
      Value::Map{{"startDate", openingTime}, {"endDate", openingTime + 900'000}, {"roundLength", 1000}, {"progress", progress}});
  EXPECT_EQ(event.GetLastCompletedRound(), series->rounds[1]) << "its case is the one that the player sees";
  EXPECT_TRUE(event.IsRoundComplete(1));
  EXPECT_FALSE(event.IsRoundComplete(2));
  EXPECT_TRUE(event.IsRoundComplete(int(series->rounds.size()))) << "there is no such round, so nothing is left to do";
  for (const int second : {1, 999, 1001, 2001}) {
    GoTo(second);
    for (int round = 0; round < 3; ++round) EXPECT_EQ(event.IsRoundAvailable(series->rounds[size_t(round)]), second > 1000 * round);
  }
}

struct Chain : Events {
  const Row<DChainEvent> chain = Data_Events::ChainEvents().Item(0);
  const std::string first = chain->races.at(0)->id, second = chain->races.at(1)->id, third = chain->races.at(2)->id;
  const engine::Shared<ChainEventInfo> info = engine::MakeShared<ChainEventInfo>(chain);
  ChainEventInfo& event = *info;
  Chain() { Storage::User().ProgressData().AddEventInfo(info); }
  // The progress in a race; a current score of -1 means that the race wasn't driven.
  static Value Scores(int previous, int current, int best) {
    return Value::Map{{"previous", previous}, {"current", current}, {"best", best}};
  }
};

TEST_F(Chain, TheObjectiveMentionsTheBestDistance) {
  for (const int best : {0, 1500}) {                                      // m
    const Value scores = Value::Map{{"previous", best}, {"best", best}};  // not driven in this run of the event
    event.ParseServerData(Value::Map{{"progress", Value::Map{{first, scores}}}});
    const std::string text = DRace::GetRaceObjectiveText(chain->races[0]);
    const bool hasDistance = text.find("<size") != text.npos;  // the unit of the distance has smaller letters
    EXPECT_EQ(hasDistance, best > 0) << text;
  }
}

TEST_F(Chain, RacesAreDrivenInOrder) {
  event.ParseServerData(
      Value::Map{{"entered", 1}, {"state", "open"}, {"dateStart", openingTime - 60}, {"dateEnd", openingTime + 60},
          {"progress", Value::Map{{first, Scores(0, 1200, 1500)}, {second, Scores(0, -1, 0)}, {third, Scores(0, -1, 0)}}}});
  EXPECT_TRUE(event.IsInProgress());
  EXPECT_TRUE(event.HasEnteredEvent());
  EXPECT_FALSE(event.HasPrize());
  EXPECT_EQ(event.GetNextRace()->id, second);
  using State = ChainEventProgressData::ProgressState;
  const auto& progress = event.Progress();
  EXPECT_EQ(progress[0]->State(), State::Completed);
  EXPECT_EQ(progress[1]->State(), State::Current);
  EXPECT_EQ(progress[2]->State(), State::Locked);
  EXPECT_EQ(progress[0]->GetImprovement(), 300);
  event.ParseServerData(Value::Map{{"progress", Value::Map{{first, Scores(0, 0, 0)}, {second, Scores(0, -1, 0)}}}});
  EXPECT_EQ(event.GetNextRace()->id, second) << "a race with a score of 0 is completed, too";
}

TEST_F(Chain, ARunIsANewBestIfItBeatsThePreviousOne) {
  const struct {
    int previous, current, best;
    bool isNewBest;
  } runs[] = {{0, 1200, 1200, true}, {1500, 1200, 1500, false}, {1500, 1800, 1800, true}, {1500, -1, 1500, false}};
  for (auto& [previous, current, best, isNewBest] : runs) {
    ChainEventProgressData run(chain->GetRace(first), Scores(previous, current, best));
    run.CheckState(false);
    EXPECT_EQ(run.IsNewBest(), isNewBest) << current;
  }
}

TEST_F(Chain, AwardsItsPrizeAtTheEnd) {
  event.ParseServerData(Value::Map{{"state", "Completed"}});
  EXPECT_EQ(event.State(), ChainEventInfo::EventState::Locked)
      << "unknown states count as locked; the known ones are in lower case";
  for (const char* finalState : {"completed", "expired"}) {
    event.ParseServerData(Value::Map{{"entered", 1}, {"state", finalState}});
    EXPECT_TRUE(event.HasPrize()) << finalState;
    EXPECT_FALSE(event.GetNextRace()) << finalState;
  }
}
