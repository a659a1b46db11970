// The texts of the profile that the game synchronises with the server, see MiscData.
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserStatsData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/profile/Player.h"

struct SyncedTexts : Player {
  static UserProgressData& ProgressData() { return User().ProgressData(); }
  // Starts a session, in which the server sends these texts. Each of them is the JSON of a section.
  void StartWithTexts(const Value::Map& sections) {
    Value texts;
    for (auto& [name, section] : sections) texts.Set(name, engine::WriteJson(section));
    StartWith(Value::Map{{"data", texts}});
  }
};

TEST_F(SyncedTexts, ChangedTextsAreSentOnce) {
  Start(existingPlayer);
  ProgressData().SetMiscData("mine", "{\"a\": 1}");
  EXPECT_TRUE(ProgressData().IsRequiredToSendMiscData());
  AwaitSuccess([&](auto callback) { ProgressData().SendMiscDataIfRequired(callback); });
  EXPECT_EQ(Sent("sessionKeepAlive")["data"]["mine"], "{\"a\": 1}");
  EXPECT_FALSE(ProgressData().IsRequiredToSendMiscData());
  server.ForgetCalls();
  AwaitSuccess([&](auto callback) { ProgressData().SendMiscDataIfRequired(callback); });
  EXPECT_EQ(server.TakeCalls(), "");
}

TEST_F(SyncedTexts, TextsDoNotReplaceACallsOwnData) {
  Start(existingPlayer);
  ProgressData().SetMiscData("mine", "other");
  Value::Map parameters{{"data", 1}};
  ProgressData().GetMiscData(parameters);
  EXPECT_EQ(parameters["data"], 1);
}

TEST_F(SyncedTexts, AnAnswerDoesNotRevertChangesMadeDuringTheCall) {
  Start(existingPlayer);
  ProgressData().SetMiscData("mine", "1");
  AwaitSuccess([&](auto callback) {
    ProgressData().SendMiscDataIfRequired(callback);
    // While the call is on its way:
    ProgressData().SetMiscData("mine", "2");
    User().SettingsData().SetSteerControls(KovraEngine::eSteeringType::Drag);
  });
  EXPECT_EQ(UserSettingsData::SteerControls(), KovraEngine::eSteeringType::Drag);
  EXPECT_EQ(Sent("sessionKeepAlive")["data"]["mine"], "1");
}

TEST_F(SyncedTexts, UnsentChangesAreSentAfterARestartUnlessAnotherDeviceWasFaster) {
  Start(existingPlayer);
  ProgressData().SetMiscData("mine", "1");
  AwaitSuccess([&](auto callback) {
    ProgressData().SendMiscDataIfRequired(callback);
    ProgressData().SetMiscData("mine", "2");  // changes a text while the call is on its way
  });
  const auto unsentAfterRestart = [&](const std::string& serverValue) {
    RestartGame();
    StartWith(Value::Map{{"data", Value::Map{{"mine", serverValue}}}});
    Value::Map parameters;
    ProgressData().GetMiscData(parameters);
    return parameters["data"]["mine"];
  };
  EXPECT_EQ(unsentAfterRestart("1"), "2") << "the last change was never sent";
  EXPECT_TRUE(unsentAfterRestart("another device's").IsNone()) << "a later change on another device is overwritten";
}

TEST_F(SyncedTexts, SettingsOfEarlierVersionsReachOtherDevicesCompletely) {
  Start(existingPlayer);
  User().SettingsData().ParseServerUserSettings(Value("1,1,2"));  // kilometres, inverted controls, boost by multi-touch
  Value::Map sent;
  ProgressData().GetMiscData(sent);
  const Value settings = engine::ReadJson(sent["data"]["settings"].AsText());
  EXPECT_TRUE(settings["metric"].AsBool());
  EXPECT_TRUE(settings["flipped"].AsBool());
  EXPECT_EQ(settings["boost"].ToText(), "MultiTouchTap");
}

TEST_F(SyncedTexts, TextsFromTheServerRestoreTheProfile) {
  constexpr int complete = UserTutorialData::TutorialCompleteValue;
  StartWithTexts({
      {"tutorial", Value::Map{{"Training", complete}, {"upgrade", 2}}},  // the case of letters doesn't matter
      {"playTime", Value::Map{{"time", 120}}},
      {"settings",
          Value::Map{{"metric", true}, {"steer", "Drag"}, {"boost", "none such"}, {"flippedTap", true}, {"flipped", false}}},
      {"raceStats", Value::Map{{"Race", 3}, {"Series", 1}}},
  });
  EXPECT_EQ(User().TutorialData().GetTutorialProgress(Tutorial::Upgrade), 2);
  EXPECT_TRUE(User().TutorialData().IsTutorialCompleted(Tutorial::Training));
  EXPECT_EQ(User().StatsData().PlayTime(), 120);
  EXPECT_TRUE(UserSettingsData::MetricUnits());
  EXPECT_TRUE(UserSettingsData::TapSteeringFlippedControls());
  EXPECT_FALSE(UserSettingsData::DragSteeringFlippedControls());
  EXPECT_EQ(UserSettingsData::BoostControls(), KovraEngine::eBoostControlType::SwipeUp)
      << "an unknown value wasn't replaced by the default";
  EXPECT_EQ(ProgressData().FormattedRaceStats(), "{Race=3,Series=1}");
  ProgressData().IncrementRaceStats("Race");
  EXPECT_EQ(ProgressData().FormattedRaceStats(), "{Race=4,Series=1}");
}

TEST_F(SyncedTexts, TextsOfEarlierVersionsRestoreTheProfile) {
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

TEST_F(SyncedTexts, ADeviceWithLessTutorialProgressDoesNotRevertIt) {
  UserTutorialData& tutorials = User().TutorialData();
  StartWith("{}");
  tutorials.SetTutorialProgress(Tutorial::Upgrade, 3);
  for (const int received : {2, 4}) {
    tutorials.ParseServerTutorialProgress(Value::Map{{"Upgrade", received}});
    EXPECT_EQ(tutorials.GetTutorialProgress(Tutorial::Upgrade), std::max(received, 3));
  }
}

TEST_F(SyncedTexts, SteeringComesFromThePlayersOtherDevice) {
  StartWithTexts({{"settings", Value::Map{{"steer", "Drag"}}}});
  EXPECT_EQ(UserSettingsData::SteerControls(), KovraEngine::eSteeringType::Drag);
}
