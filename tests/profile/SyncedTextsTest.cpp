// How the game synchronises the texts of the profile with the server, see MiscData. SyncedProfileTest.cpp covers their contents.
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "tests/profile/Player.h"

struct SyncedTexts : Player {
  SyncedTexts() { Start(existingPlayer); }
  static UserProgressData& ProgressData() { return User().ProgressData(); }

  // Changes the text "note", which means nothing to the game.
  static void ChangeNote(const std::string& text) { ProgressData().SetMiscData("note", text); }
  static void SendChanges(const delegateLoaded& callback) { ProgressData().SendMiscDataIfRequired(callback); }
  // Returns the note that the next call will send; none if the server has the current one.
  static Value UnsentNote() {
    Value::Map parameters;
    ProgressData().GetMiscData(parameters);
    return parameters["data"]["note"];
  }
  // Changes the note twice. The server only gets the first change.
  static void ChangeNoteDuringACall(const std::string& sent, const std::string& unsent) {
    ChangeNote(sent);
    AwaitSuccess([&](auto callback) {
      SendChanges(callback);
      ChangeNote(unsent);
    });
  }
  // Starts the next session, in which the server sends this note.
  void RestartWithNote(const std::string& text) {
    RestartGame();
    StartWith(Value::Map{{"data", Value::Map{{"note", text}}}});
  }
};

TEST_F(SyncedTexts, ChangesAreSentOnce) {
  ChangeNote("new");
  AwaitSuccess(SendChanges);
  EXPECT_EQ(Sent("sessionKeepAlive")["data"]["note"], "new");

  EXPECT_FALSE(ProgressData().IsRequiredToSendMiscData());
  server.ForgetCalls();
  AwaitSuccess(SendChanges);
  EXPECT_EQ(server.TakeCalls(), "");
}

TEST_F(SyncedTexts, ChangesDoNotReplaceACallsOwnData) {
  ChangeNote("new");
  Value::Map parameters{{"data", 1}};
  ProgressData().GetMiscData(parameters);
  EXPECT_EQ(parameters["data"], 1);
}

// ---- changes while a call is on its way

TEST_F(SyncedTexts, AnAnswerDoesNotRevertLaterChanges) {
  ChangeNoteDuringACall(/*sent=*/"first", /*unsent=*/"second");
  EXPECT_EQ(Sent("sessionKeepAlive")["data"]["note"], "first");
  EXPECT_EQ(UnsentNote(), "second");
}

TEST_F(SyncedTexts, AnAnswerDoesNotRevertSettings) {
  User().SettingsData().SetMetricUnits(!UserSettingsData::MetricUnits());
  AwaitSuccess([](auto callback) {
    SendChanges(callback);  // sends all settings, and the answer repeats them
    UserSettingsData::SetSteerControls(KovraEngine::eSteeringType::Drag);
  });
  EXPECT_EQ(UserSettingsData::SteerControls(), KovraEngine::eSteeringType::Drag);
}

TEST_F(SyncedTexts, UnsentChangesAreSentAfterARestart) {
  ChangeNoteDuringACall(/*sent=*/"first", /*unsent=*/"second");
  RestartWithNote("first");
  EXPECT_EQ(UnsentNote(), "second");
}

TEST_F(SyncedTexts, UnsentChangesDoNotReplaceThoseOfAnotherDevice) {
  ChangeNoteDuringACall(/*sent=*/"first", /*unsent=*/"second");
  RestartWithNote("another device's");
  EXPECT_TRUE(UnsentNote().IsNone());
}
