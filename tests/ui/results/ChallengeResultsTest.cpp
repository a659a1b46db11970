// The results of daily challenges. Scores count until the end of a round.
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/race/takedowns/TakedownScores.h"
#include "tests/ui/results/ResultsScreen.h"
#include "toolkit/framework/MessagePopup.h"

using namespace engine;

namespace {

// ---- the player's score

// A takedown challenge that is led by four others, after a race with 1200 points.
struct DailyTakedowns : ResultsScreen {
  static constexpr double timeOfPoints = 2;  // s after which the leaderboard shows points; takedowns follow later
  struct Standing {
    int place;
    int score;
  };
  // Initialised before the constructor's body, which fills it. ChooseChallenge also registers it
  // with the player's progress and makes its first race the current one.
  const Shared<ChallengeInfo> challenge = ChooseChallenge(Data_Gameplay::Challenges().Daily_Takedown());

  DailyTakedowns() {
    const Standing leaders[] = {{1, 9000}, {2, 8000}, {3, 7000}, {4, 6000}};
    Value::List entries;
    for (const Standing& leader : leaders) entries.push_back(Entry(/*userID=*/leader.place, leader));
    challenge->ParseServerData(Value::Map{{"currentRound", Value::Map{{"leaders", entries}}}});

    const Ref<KovraEngine::DriftCar> player = MakeFinisher("Player", 1);
    const Ref<KovraEngine::DriftCar> target = MakeFinisher("Target", 2);
    // MakeFinisher creates AI drivers, so the player has to be marked, here before the takedown is
    // recorded with this car as its source.
    player->IsPlayer = true;
    LevelGoalCheck::EndlessTakedownScores = MakeShared<TakedownScores>();
    LevelGoalCheck::EndlessTakedownScores->RecordTakedown({.SourceCar = player, .TargetCar = target, .BasePoints = 1200});
  }

  // Returns an entry of the leaderboard in the server's format.
  static Value Entry(int userID, const Standing& standing) {
    // The value of pi is derived from the place, 700 + 7 = 707 for place 7, so that the expected
    // texts tell which entry a row comes from. The name is the same for all entries and wouldn't
    // tell.
    return Value::Map{{"position", standing.place}, {"userID", userID}, {"name", "Ada"},
        {"scoreDetails", Value::Map{{"score", standing.score}}},
        {"carDetails", Value::Map{{"display", ""}, {"pi", 700 + standing.place}}}};
  }

  // The server sends the player's standing before each race, and again after it, before the results open.
  void ShowResultsAfterChange(const Standing& before, const Standing& after) {
    // The order matters: the first update is the standing before the race, and the second follows
    // it as the new one, so a change between them can show up in the results. The user ID 5
    // differs from the leaders' 1 to 4, which keeps the player's entry apart from theirs.
    for (const Standing& standing : {before, after}) challenge->UpdateYourPlayerLeaderboardData(Entry(/*userID=*/5, standing));
    ShowResults({});
  }
  bool ShowsRecord() const { return Part("RaceResultTakedown")->FindDescendant("BestPB")->IsActive(); }
  bool ShowsNewRank() const { return Part("RaceResultChallengeRank")->IsActive(); }

  // The first three rows of the leaderboard. The fourth leader, with 6,000 points, isn't among
  // them, since the player's own row is expected right after the third.
  const std::string leadersText =
      "Leaderboard | Points | 01 | face/1 | Ada | 701 | 9,000 | 02 | face/1 | Ada | 702 | 8,000 | 03 | face/1 | Ada | 703 | 7,000 "
      "| ";
};

// The race's 1,200 points beat the earlier 1,000, and the place improves from 9 to 7.
TEST_F(DailyTakedowns, ARecordShowsTheNewRank) {
  ShowResultsAfterChange({.place = 9, .score = 1000}, {.place = 7, .score = 1200});
  EXPECT_EQ(ResultText("RaceResultTakedownPoints"), "1,200");
  EXPECT_TRUE(ShowsRecord());
  EXPECT_TRUE(ShowsNewRank());
  world::Play(timeOfPoints);
  EXPECT_EQ(Shown(Part("Leaderboard")), leadersText + "07 | face/1 | Ada | 707 | 1,200");
}

// The race's 1,200 points stay below the earlier 1,500. The result still shows what was just
// scored, while the leaderboard keeps the better score and its place, 9.
TEST_F(DailyTakedowns, AWorseScoreKeepsTheOldRank) {
  constexpr Standing unchanged{.place = 9, .score = 1500};
  ShowResultsAfterChange(unchanged, unchanged);
  EXPECT_EQ(ResultText("RaceResultTakedownPoints"), "1,200");
  EXPECT_FALSE(ShowsRecord());
  EXPECT_FALSE(ShowsNewRank());
  world::Play(timeOfPoints);
  EXPECT_EQ(Shown(Part("Leaderboard")), leadersText + "09 | face/1 | Ada | 709 | 1,500");
}

// ---- buttons

struct DailyDistance : ResultsScreen {
  const Shared<ChallengeInfo> challenge = ChooseChallenge(Data_Gameplay::Challenges().Daily_Distance());
};

TEST_F(DailyDistance, CanBeRepeated) {
  ShowResults({});
  ASSERT_TRUE(Part("ButtonRetry")->IsActive());
  Button("ButtonRetry")->onClick();
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Garage_Car)) << "retry doesn't open the car selection";
}

TEST_F(DailyDistance, HasALeaderboard) {
  ShowResults({});
  Button("ButtonLeaderboard")->onClick();
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Leaderboard));
}

// ---- the round has ended while the player was driving

TEST_F(DailyDistance, CannotBeRepeatedAfterTheEndOfTheRound) {
  Storage::User().ProgressData().raceEndedByGracePeriod = true;
  ShowResults({});
  EXPECT_FALSE(Part("ButtonRetry")->IsActive());
}

TEST_F(DailyDistance, TheEndOfTheRoundIsAnnounced) {
  Go(UIScreenType::Game);
  // Set before the race ends, so that it is in force when the results open. By the end of the test
  // it has to be cleared again, as the last expectation checks.
  Storage::User().ProgressData().raceEndedByGracePeriod = true;
  EndRace({.racers = 1});
  ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  EXPECT_THAT(Texts(popups->CurrentPopup()->object), testing::Contains("Round ended"));
  const Ref<SceneObject> screen = UIScreenManager::GetCurrentScreenInstance()->object;
  EXPECT_FALSE(screen->FindDescendant("ButtonRetry")->IsActive());
  EXPECT_FALSE(Storage::User().ProgressData().raceEndedByGracePeriod) << "the flag also applies to the next race";
}

// ---- the round ends while the player looks at the results

static void EndRound(ChallengeInfo& challenge) {
  constexpr int64_t minute = 60;
  const int64_t now = (Clock::UtcTicks() - Clock::UnixEpoch) / Clock::TicksPerSecond;
  // In minutes from now, the round ran from -100 to -10 and the next one starts at +100, so the
  // present lies between two rounds. The times are in whole seconds since the Unix epoch.
  const Value::Map round{{"eventStart", now - 100 * minute}, {"eventEnd", now - 10 * minute}, {"nextRound", now + 100 * minute}};
  challenge.ParseServerData(Value::Map{{"currentRound", round}});
}

TEST_F(DailyDistance, RetryAfterTheEndOfTheRoundLeavesTheResults) {
  EarnNothing();  // there is no server that could receive the cash
  Go(UIScreenType::Game);
  EndRace({.racers = 1});
  ASSERT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::GameEnd; }));
  world::Play(allAnimations);

  // Ends the round after the results have opened, so the button is still there and the click
  // itself has to notice that the round is over.
  EndRound(*challenge);
  UIScreenManager::GetCurrentScreenInstance()->object->FindDescendant("ButtonRetry")->Get<KovraButton>()->onClick();
  // Read without letting time pass, so the click has to open the message at once. The assertion
  // keeps the test from confirming a message that isn't there.
  const auto roundEndedMessage = popups->CurrentPopup().As<UI::Popups::MessagePopup>();
  ASSERT_TRUE(roundEndedMessage);
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Garage_Car));
  roundEndedMessage->OnConfirmPressed();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() != UIScreenType::GameEnd; }));
}

}  // namespace
