// The texts of the profile that the game synchronises with the server, see MiscData.
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserStatsData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/profile/Player.h"

struct SyncedTexts : Player {
  static UserProgressData& progress() { return user().ProgressData(); }
};

TEST_F(SyncedTexts, ChangedTextsAreSentOnce) {
  Start(existingPlayer);
  progress().SetMiscData("mine", "{\"a\": 1}");
  EXPECT_TRUE(progress().IsRequiredToSendMiscData());
  AwaitAnswer([&](auto callback) { progress().SendMiscDataIfRequired(callback); });
  EXPECT_EQ(Sent("sessionKeepAlive")["data"]["mine"], "{\"a\": 1}");
  EXPECT_FALSE(progress().IsRequiredToSendMiscData());
  server.Calls();
  AwaitAnswer([&](auto callback) { progress().SendMiscDataIfRequired(callback); });
  EXPECT_EQ(server.Calls(), "");
}

TEST_F(SyncedTexts, TextsDoNotReplaceACallsOwnData) {
  Start(existingPlayer);
  progress().SetMiscData("mine", "other");
  Value::Map parameters{{"data", 1}};
  progress().GetMiscData(parameters);
  EXPECT_EQ(parameters["data"], 1);
}

TEST_F(SyncedTexts, AnAnswerDoesNotRevertChangesMadeDuringTheCall) {
  Start(existingPlayer);
  progress().SetMiscData("mine", "1");
  AwaitAnswer([&](auto callback) {
    progress().SendMiscDataIfRequired(callback);
    progress().SetMiscData("mine", "2");
    user().SettingsData().SetSteerControls(KovraEngine::eSteeringType::Drag);
  });
  EXPECT_EQ(UserSettingsData::SteerControls(), KovraEngine::eSteeringType::Drag);
  EXPECT_EQ(Sent("sessionKeepAlive")["data"]["mine"], "1");

  const auto unsentAfterRestart = [&](const std::string& serverValue) {
    RestartGame();
    Start((R"({"userID": 7, "time": 1800000000, "data": {"mine": ")" + serverValue + "\"}}").c_str());
    Value::Map parameters;
    progress().GetMiscData(parameters);
    return parameters["data"]["mine"];
  };
  EXPECT_EQ(unsentAfterRestart("1"), "2") << "the last change was never sent";
  EXPECT_TRUE(unsentAfterRestart("another device's").IsNone()) << "a later change on another device is overwritten";
}

TEST_F(SyncedTexts, SettingsOfEarlierVersionsReachOtherDevicesCompletely) {
  Start(existingPlayer);
  user().SettingsData().ParseServerUserSettings(Value("1,1,2"));  // kilometres, inverted controls, boost by multi-touch
  Value::Map sent;
  progress().GetMiscData(sent);
  const Value settings = engine::ReadJson(sent["data"]["settings"].AsText());
  EXPECT_TRUE(settings["metric"].AsBool());
  EXPECT_TRUE(settings["flipped"].AsBool());
  EXPECT_EQ(settings["boost"].ToText(), "MultiTouchTap");
}

TEST_F(SyncedTexts, TextsFromTheServerRestoreTheProfile) {
  Start(
      R"({"userID": 7, "time": 1800000000, "data": {"tutorial": "{\"Training\": 99, \"upgrade\": 2}", "playTime": "{\"time\": 120}",
           "settings": "{\"metric\": true, \"steer\": \"Drag\", \"boost\": \"none such\", \"flippedTap\": true, \"flipped\": false}",
           "raceStats": "{\"Race\": 3, \"Series\": 1}"}})");
  EXPECT_EQ(user().TutorialData().GetTutorialProgress(Tutorial::Upgrade), 2);
  EXPECT_TRUE(user().TutorialData().IsTutorialCompleted(Tutorial::Training));
  EXPECT_EQ(user().StatsData().PlayTime(), 120);
  EXPECT_TRUE(UserSettingsData::MetricUnits());
  EXPECT_TRUE(UserSettingsData::TapSteeringFlippedControls());
  EXPECT_FALSE(UserSettingsData::DragSteeringFlippedControls());
  EXPECT_EQ(UserSettingsData::BoostControls(), KovraEngine::eBoostControlType::SwipeUp);
  EXPECT_EQ(progress().FormattedRaceStats(), "{Race=3,Series=1}");
  progress().IncrementRaceStats("Race");
  EXPECT_EQ(progress().FormattedRaceStats(), "{Race=4,Series=1}");
}

TEST_F(SyncedTexts, TextsOfEarlierVersionsRestoreTheProfile) {
  Start(R"({"userID": 7, "time": 1800000000, "save": {"tutorial": "5,2", "settings": "0,1,2,1", "stats": "6400,1,8"}})");
  EXPECT_EQ(user().TutorialData().GetTutorialProgress(Tutorial::VersusRace1), 2);
  EXPECT_EQ(UserSettingsData::BoostControls(), KovraEngine::eBoostControlType::MultiTouchTap);
  EXPECT_FALSE(UserSettingsData::MetricUnits());
  EXPECT_FLOAT_EQ(user().StatsData().LastVersionPlayed(), 1.8f);
}

TEST_F(SyncedTexts, ADeviceWithLessTutorialProgressDoesNotRevertIt) {
  UserTutorialData& tutorials = user().TutorialData();
  Start(R"({"userID": 7, "time": 1800000000})");
  tutorials.SetTutorialProgress(Tutorial::Upgrade, 3);
  for (const int received : {2, 4}) {
    tutorials.ParseServerTutorialProgress(Value::Map{{"Upgrade", received}});
    EXPECT_EQ(tutorials.GetTutorialProgress(Tutorial::Upgrade), std::max(received, 3));
  }
}

TEST_F(SyncedTexts, SteeringComesFromThePlayersOtherDevice) {
  Start(R"({"userID": 7, "time": 1800000000, "data": {"settings": "{\"steer\": \"Drag\"}"}})");
  EXPECT_EQ(UserSettingsData::SteerControls(), KovraEngine::eSteeringType::Drag);
}
