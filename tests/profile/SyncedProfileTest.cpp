// Parts of the profile that the game and the server exchange as texts. SyncedTextsTest.cpp covers how they are synchronised.
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserStatsData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/profile/Player.h"

struct SyncedProfile : Player {
  // Starts a session, in which the server sends this text in JSON.
  void StartWithText(const char* name, const Value::Map& contents) {
    StartWith(Value::Map{{"data", Value::Map{{name, engine::WriteJson(contents)}}}});
  }
};

TEST_F(SyncedProfile, ContainsTheTutorials) {
  constexpr int complete = UserTutorialData::TutorialCompleteValue;
  StartWithText("tutorial", {{"Training", complete}, {"upgrade", 2}});  // the case of letters doesn't matter
  EXPECT_EQ(User().TutorialData().GetTutorialProgress(Tutorial::Upgrade), 2);
  EXPECT_TRUE(User().TutorialData().IsTutorialCompleted(Tutorial::Training));
}

TEST_F(SyncedProfile, ContainsThePlayTime) {
  StartWithText("playTime", {{"time", 120}});
  EXPECT_EQ(User().StatsData().PlayTime(), 120);
}

TEST_F(SyncedProfile, ContainsTheSettings) {
  StartWithText("settings", {{"metric", true}, {"steer", "Drag"}, {"flippedTap", true}, {"flipped", false}});
  EXPECT_TRUE(UserSettingsData::MetricUnits());
  EXPECT_EQ(UserSettingsData::SteerControls(), KovraEngine::eSteeringType::Drag);
  EXPECT_TRUE(UserSettingsData::TapSteeringFlippedControls());
  EXPECT_FALSE(UserSettingsData::DragSteeringFlippedControls());
}

TEST_F(SyncedProfile, UnknownSettingsAreReplacedByTheDefault) {
  Start(existingPlayer);
  UserSettingsData::SetBoostControls(KovraEngine::eBoostControlType::MultiTouchTap);
  User().SettingsData().ParseServerUserSettings(Value::Map{{"boost", "none such"}});
  EXPECT_EQ(UserSettingsData::BoostControls(), KovraEngine::eBoostControlType::SwipeUp);
}

TEST_F(SyncedProfile, ContainsTheNumberOfRaces) {
  StartWithText("raceStats", {{"Race", 3}, {"Series", 1}});
  EXPECT_EQ(User().ProgressData().FormattedRaceStats(), "{Race=3,Series=1}");
  User().ProgressData().IncrementRaceStats("Race");
  EXPECT_EQ(User().ProgressData().FormattedRaceStats(), "{Race=4,Series=1}");
}

TEST_F(SyncedProfile, TutorialsNeverGoBack) {
  UserTutorialData& tutorials = User().TutorialData();
  StartWith("{}");
  tutorials.SetTutorialProgress(Tutorial::Upgrade, 3);
  for (const auto& [received, expected] : {std::pair{2, 3}, {4, 4}}) {
    tutorials.ParseServerTutorialProgress(Value::Map{{"Upgrade", received}});
    EXPECT_EQ(tutorials.GetTutorialProgress(Tutorial::Upgrade), expected);
  }
}

// ---- earlier versions, which sent lists of numbers

TEST_F(SyncedProfile, TextsOfEarlierVersionsAreRead) {
  StartWith(Value::Map{{"save",
      Value::Map{
          {"tutorial", "5,2"},      // the steps of the first two tutorials
          {"settings", "0,1,2,1"},  // miles, inverted controls, boost by multi-touch, and that a message was seen
          {"stats", "6400,1,8"},    // when the player last played, in ticks, and version 1.8
      }}});
  EXPECT_EQ(User().TutorialData().GetTutorialProgress(Tutorial::VersusRace1), 2);
  EXPECT_EQ(UserSettingsData::BoostControls(), KovraEngine::eBoostControlType::MultiTouchTap);
  EXPECT_FALSE(UserSettingsData::MetricUnits());
  EXPECT_FLOAT_EQ(User().StatsData().LastVersionPlayed(), 1.8f);
}

TEST_F(SyncedProfile, SettingsOfEarlierVersionsReachOtherDevicesCompletely) {
  Start(existingPlayer);
  User().SettingsData().ParseServerUserSettings(Value("1,1,2"));  // kilometres, inverted controls, boost by multi-touch
  Value::Map sent;
  User().ProgressData().GetMiscData(sent);
  const Value settings = engine::ReadJson(sent["data"]["settings"].AsText());
  EXPECT_TRUE(settings["metric"].AsBool());
  EXPECT_TRUE(settings["flipped"].AsBool());
  EXPECT_EQ(settings["boost"].ToText(), "MultiTouchTap");
}
