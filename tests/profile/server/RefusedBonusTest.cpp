#include "core/UnbiasedTime.h"
#include "engine/core/Assets.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserStatsData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/ServerAnswers.h"
#include "tests/profile/server/ServerErrors.h"

using namespace engine;

// Players who return after some days get a case as a bonus. Here, the server refuses it to a player who returns after a week.
struct RefusedBonus : ServerErrors {
  UserData& user = Storage::User();
  int64_t lastVisit = 0;  // in ticks

  RefusedBonus() {
    server.SetAnswer(Respond);
    AwaitSuccess([this](auto callback) { user.InitUserAndServer(callback); });
    user.TutorialData().SetAllTutorialsAsCompleted();
    constexpr int64_t week = 7 * 24 * 3600 * Clock::TicksPerSecond;
    lastVisit = UnbiasedTime::Now() - week;  // by the server's clock, which the session has just set
    user.StatsData().ParseStatsData(Value::Map{{"lastPlayed", lastVisit}, {"lastVersion", "1.8"}});
    // The fixture Interface replaces all screens by simple ones, but this test needs the real start screen.
    Templates::SetText("screens/UserStartScreen", ReadAsset("templates/screens/UserStartScreen.json"));
  }
  static GameServerDouble::Reply Respond(const Request& request) {
    if (request.call == "caseSetPending") return GameServerDouble::Error(ErrorCode::UNKNOWN_ERROR);  // the request for the bonus
    if (request.call != "sessionInit") return Ok(request);
    return GameServerDouble::Ok(
        request, {{"status", "ok"}, {"time", 1'800'000'000}, {"userID", 7}, {"displayName", "Ann"}}, "session-1");
  }
  // Opens the start screen. There, a character greets the returning player, and the game requests the bonus when this conversation
  // is closed. Returns the error message.
  Ref<MessagePopup> RequestBonus() {
    Go(UIScreenType::UserStart);
    EXPECT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Conversation); }));
    UIPopupManager::CloseAllActivePopups();
    return NextPopup();
  }
  static bool ReachesHome() {
    return world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Home; });
  }
};

// The server learns of the visit with the request for the bonus, and refuses both. So the bonus stays due.
TEST_F(RefusedBonus, IsNotLost) {
  ASSERT_TRUE(RequestBonus());
  const Value sentStats = ReadJson(server.Sent("caseSetPending")["data"]["stats"].AsText());
  EXPECT_GT(sentStats["lastPlayed"].AsLong(), lastVisit);
  EXPECT_EQ(user.StatsData().LastDatePlayed(), lastVisit);

  Value nextCall;
  user.ProgressData().GetMiscData(nextCall.EditMap());  // adds the data that the next call would send
  EXPECT_FALSE(nextCall["data"].Has("stats")) << "the next call would report the visit without requesting the bonus";
}

TEST_F(RefusedBonus, DoesNotBlockTheGame) {
  const Ref<MessagePopup> errorMessage = RequestBonus();
  ASSERT_TRUE(errorMessage);
  errorMessage->OnConfirmPressed();
  EXPECT_TRUE(ReachesHome());
  Go(UIScreenType::UserStart);
  EXPECT_TRUE(ReachesHome()) << "the bonus is requested again although the server has just refused it";
}
