#include "core/UnbiasedTime.h"
#include "engine/core/Assets.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserStatsData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/ServerAnswers.h"
#include "tests/profile/server/ServerErrors.h"

using namespace engine;

// The player returns after a week, and the server refuses the bonus for that.
struct RefusedBonus : ServerErrors {
  const int64_t aWeekAgo = UnbiasedTime::Now() - int64_t(7) * 24 * 3600 * Clock::TicksPerSecond;  // in ticks
  UserData& user = Storage::User();

  RefusedBonus() {
    server.SetAnswer([](const Request& request) {
      if (request.call == "caseSetPending") return GameServerDouble::Error(ErrorCode::UNKNOWN_ERROR);
      if (request.call != "sessionInit") return GameServerDouble::Ok(request);
      return GameServerDouble::Ok(
          request, {{"status", "ok"}, {"time", 1'800'000'000}, {"userID", 7}, {"displayName", "Ann"}}, "session-1");
    });
    AwaitSuccess([this](auto callback) { user.InitUserAndServer(callback); });
    user.TutorialData().SetAllTutorialsAsCompleted();
    user.StatsData().ParseStatsData(Value::Map{{"lastPlayed", aWeekAgo}, {"lastVersion", "1.8"}});
    // The fixture Interface replaces all screens by simple ones, but this test needs the real start screen.
    Templates::SetText("screens/UserStartScreen", ReadAsset("templates/screens/UserStartScreen.json"));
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

TEST_F(RefusedBonus, IsNotLost) {
  ASSERT_TRUE(RequestBonus());
  const Value sentData = server.Sent("caseSetPending")["data"];
  EXPECT_GT(ReadJson(sentData["stats"].AsText())["lastPlayed"].AsLong(), aWeekAgo)
      << "the bonus and the new date are sent in the same call";
  EXPECT_EQ(user.StatsData().LastDatePlayed(), aWeekAgo);
  Value nextCall;
  user.ProgressData().GetMiscData(nextCall.EditMap());  // returns what the next call would send
  EXPECT_FALSE(nextCall["data"].Has("stats")) << "the new date would be sent without the bonus";
}

TEST_F(RefusedBonus, DoesNotBlockTheGame) {
  const Ref<MessagePopup> errorMessage = RequestBonus();
  ASSERT_TRUE(errorMessage);
  errorMessage->OnConfirmPressed();
  EXPECT_TRUE(ReachesHome());
  Go(UIScreenType::UserStart);
  EXPECT_TRUE(ReachesHome()) << "the bonus is requested again although the server has just refused it";
}
