// What the game knows about the player's events, and how it changes with the server's answers.
#include "game/data/sheets/events/Community.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/events/CommunityEventInfo.h"
#include "game/profile/UserProgressData.h"
#include "tests/profile/Player.h"

// Starts sessions with chosen event data and looks at what the game then holds. Tests call
// DailyRun() again after each start instead of keeping the pointer, since a new session may
// replace the object.
struct EventState : Player {
  static UserProgressData& ProgressData() { return User().ProgressData(); }
  static engine::Shared<ChallengeInfo> DailyRun() {
    return ProgressData().GetChallengeInfo(Data_Gameplay::Challenges().Daily_Distance());
  }
  // Starts a session, in which the server sends this round of the daily run. The player can still earn cash in it.
  void StartInRound(int round) {
    // Of at most 500, 100 are already earned, which leaves 400 for the races of a test.
    const Value cashCap = Value::Map{{"max", 500}, {"earned", 100}};
    const Value currentRound = Value::Map{{"eventRoundID", round}, {"seed", 11}, {"cashCap", cashCap}};
    StartWith(Value::Map{{"challenges", Value::Map{{"Daily_Distance", Value::Map{{"currentRound", currentRound}}}}}});
  }
};

// ---- the daily run

TEST_F(EventState, TheDailyRunCanBeRefreshed) {
  Start(existingPlayer);
  // The answer gives just the round and a seed. The race checked below is therefore one that the
  // game works out itself.
  Answer("challengeGetAllData", R"({"challenges": {"Daily_Distance": {"currentRound": {"eventRoundID": 9, "seed": 11}}}})");
  AwaitSuccess([](auto callback) { ProgressData().RefreshChallenges(callback); });
  ASSERT_TRUE(DailyRun());
  EXPECT_EQ(DailyRun()->RoundNumber(), 9);
  EXPECT_TRUE(DailyRun()->Race());
}

TEST_F(EventState, TheDriversOfGhostsReplaceAMissingLeaderboard) {
  StartInRound(9);
  const auto dailyRun = DailyRun();
  // The test makes sense only without a leaderboard. Otherwise Ada's entry might not stem from her
  // ghost.
  ASSERT_FALSE(dailyRun->TopPlayers()[0]) << "the server has sent a leaderboard";

  constexpr int ada = 21;  // id of a player
  // The ghost's level is taken from the daily run's own race, so that the ghost belongs to the
  // track of this round.
  const Value ghost =
      Value::Map{{"userID", ada}, {"userDisplayName", "Ada"}, {"ghostID", "a"}, {"levelID", dailyRun->Race()->LevelName()}};
  Answer("raceGetChallengeGhosts", Value::Map{{"ghostData", Value::List{ghost}}});
  dailyRun->GetTopPlayersGhosts();
  // GetTopPlayersGhosts takes no callback, so the flag of the running call is the only sign that
  // the answer has been handled.
  ASSERT_TRUE(world::Await([] { return !ChallengeInfo::GetTopPlayersGhostsServerCallInProgress(); }));

  const auto leader = dailyRun->GetTopPlayerLeaderboardData(ada);
  ASSERT_TRUE(leader);
  EXPECT_TRUE(leader->Ghost());
  EXPECT_EQ(leader->UserName(), "Ada");
}

// The connection may be lost during a race. A new session then sends all data again, and the cash earned so far has to stay.
struct CashDuringARace : EventState {
  static constexpr int earnedCash = 120;

  CashDuringARace() {
    StartInRound(9);
    // The race is registered before cash is added to it, as in a real race. The 120 are known only
    // to the game, because the server's data still says 100.
    DailyRun()->RegisterRaceForCashCap();
    DailyRun()->TryAddToCashCapAwarded(earnedCash);
    DailyRun()->CashCapLimitMessageSeen = true;
  }
};

TEST_F(CashDuringARace, StaysWhenItsEventIsReceivedAgain) {
  StartInRound(9);
  EXPECT_EQ(DailyRun()->CashCapAwardedThisRace(), earnedCash);
  // Even if all amounts count, 100 + 120 + 30 = 250 is below the maximum of 500, so a refusal
  // would mean that the race's registration was lost.
  EXPECT_TRUE(DailyRun()->TryAddToCashCapAwarded(30)) << "the race no longer pays";
}

TEST_F(CashDuringARace, StaysWhenANewRoundBegins) {
  // The cash belongs to the race that is being driven, not to the round, so a change from 9 to 10
  // must not clear it.
  StartInRound(10);
  EXPECT_EQ(DailyRun()->CashCapAwardedThisRace(), earnedCash);
}

TEST_F(CashDuringARace, TheMessageAboutItsLimitAppearsOnceARound) {
  StartInRound(9);
  EXPECT_TRUE(DailyRun()->CashCapLimitMessageSeen);
  // Only a different round number resets the message. Receiving round 9 again must not, or the
  // player would see it twice.
  StartInRound(10);
  EXPECT_FALSE(DailyRun()->CashCapLimitMessageSeen);
}

// ---- other events

TEST_F(EventState, CashOfAChainEventStaysWhenTheEventIsReceivedAgain) {
  const auto receiveEvent = [this] {
    // The event is sent without any amount of cash, so the 140 can only survive if the game
    // carries them over.
    const Value event = Value::Map{{"stringID", "VorlanEasy"}, {"entered", 1}};  // entered: the player takes part
    StartWith(Value::Map{{"chainEvents", Value::Map{{"1", event}}}});
  };
  receiveEvent();
  ProgressData().GetChainEventInfo("VorlanEasy")->AddCashEarned(140);
  receiveEvent();
  EXPECT_EQ(ProgressData().GetChainEventInfo("VorlanEasy")->CashEarned(), 140);
}

TEST_F(EventState, CommunityEventsAreShownWhileTheServerSendsThem) {
  Start(existingPlayer);
  const Row<DGameMode> event = Data_Events::Community().Item(0);
  const auto isShownAfterReceiving = [&](const Value::Map& events) {
    Answer("eventGetCommunity", Value::Map{{"communityTotal", events}});
    AwaitSuccess([](auto callback) { ProgressData().RefreshCommunityEvents(callback); });
    // The event's info can still be fetched after the server has stopped sending it. It is then
    // only marked as no longer valid.
    return ProgressData().GetEventInfo<CommunityEventInfo>(event)->IsValid;
  };
  const Value::Map noEvents;
  const Value::Map runningEvent{{"1", Value::Map{{"stringID", event->id}, {"target", 9}}}};
  EXPECT_TRUE(isShownAfterReceiving(runningEvent));
  EXPECT_FALSE(isShownAfterReceiving(noEvents));
  // An event that was marked as invalid must become valid again when the server sends it once
  // more.
  EXPECT_TRUE(isShownAfterReceiving(runningEvent));
}
