// The start of a race: what may prevent it, and the server's answer.
#include <optional>
#include "core/UnbiasedTime.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/meta/events/EventInfos.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ServerSettings.h"
#include "tests/profile/GameServerDouble.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/Spinner.h"

using engine::Value;
using UI::Popups::MessagePopup;

namespace {
// A minute in clock ticks, not seconds, because the tests add it to UnbiasedTime::Now().
constexpr int64_t minute = 60 * engine::Clock::TicksPerSecond;

// Test fixture: the player has selected a car for the daily run.
struct RaceStart : Interface {
  static constexpr int cashLimit = 500;  // cash that the daily run pays per day

  GameServerDouble server;
  const Row<DChallenge> challenge = Data_Gameplay::Challenges().Daily_Distance();
  const Row<DRace> race = challenge->races[0];
  const engine::Shared<ChallengeInfo> daily = engine::MakeShared<ChallengeInfo>(challenge);
  const engine::Shared<UserCarData> car = engine::MakeShared<UserCarData>("guid-1", "civic");

  // This setup alone lets the race start: a car is selected and none of the day's cash is earned
  // yet. Each test then adds only the obstacle or the answer that it is about.
  RaceStart() {
    Storage::ServerSettings().SetServerURL(server.Address());
    Storage::User().ProgressData().AddEventInfo(daily);
    challenge->SelectCar(car);
    SetCashEarned(0);
  }
  // The maximum stays at 500, so SetCashEarned(500) reaches the limit exactly and SetCashEarned(0)
  // leaves all of it.
  void SetCashEarned(int cash) { daily->ParseCashCap(Value::Map{{"cashCap", Value::Map{{"max", cashLimit}, {"earned", cash}}}}); }
  static void AnnounceMaintenance() { Storage::ServerSettings().TimeMaintenanceStarts = UnbiasedTime::Now() + 3 * minute; }

  // ---- the start
  std::optional<bool> hasStarted;  // nullopt: not decided yet
  // Clears the decision of an earlier request first, since some tests ask repeatedly. Otherwise
  // AwaitDecision would return at once with the old result.
  void RequestStart() {
    hasStarted.reset();
    race->StartRace({this, [this](bool started) { hasStarted = started; }});
  }
  // Waits for the server's answer, and returns whether the race starts.
  bool AwaitDecision() {
    EXPECT_TRUE(world::Await([this] { return hasStarted.has_value(); }));
    // If no decision came, hasStarted is still empty, and comparing it with true gives false. The
    // expectation above then marks the test as failed, so a missing answer isn't mistaken for a
    // refusal.
    return hasStarted == true;
  }

  // ---- questions to the player
  std::string StartAndReadQuestion() {  // returns the question's title; "" if the game asks nothing
    RequestStart();
    world::Play(1);
    const auto popup = popups->CurrentPopup().As<MessagePopup>();
    return popup ? TextOf(popup->object, "Title") : "";
  }
  // Confirm and Cancel need an open message popup, as they use it without a check. So call them
  // after StartAndReadQuestion has returned a title.
  void Confirm() {
    popups->CurrentPopup().As<MessagePopup>()->OnConfirmPressed();
    world::Play(1);
  }
  void Cancel() {
    popups->CurrentPopup().As<MessagePopup>()->OnCancelPressed();
    world::Play(1);
  }
};
}  // namespace

// ---- what may prevent the start

TEST_F(RaceStart, AWreckedCarCannotRace) {
  // The next repair is a minute away, so none falls due between the two requests below.
  car->ParseCarDamage(/*damage=*/100, /*nextRepair=*/UnbiasedTime::Now() + minute, /*interval=*/minute);
  EXPECT_EQ(StartAndReadQuestion(), "Your car is wrecked");
  Cancel();
  EXPECT_EQ(hasStarted, false);

  // The new request has reset the decision, so the false expected after Confirm can't be left over
  // from Cancel.
  EXPECT_EQ(StartAndReadQuestion(), "Your car is wrecked");
  Confirm();  // opens the garage
  EXPECT_EQ(hasStarted, false);
  // Covers both requests: the game turns a wrecked car away by itself, without asking the server.
  EXPECT_FALSE(server.HasReceived("raceStart"));
}

// Earning exactly the limit is enough to be asked, 500 of 500; it needn't be exceeded.
TEST_F(RaceStart, PlayerCanCancelWhenTheCashLimitIsReached) {
  SetCashEarned(cashLimit);
  EXPECT_EQ(StartAndReadQuestion(), "Cash Limit Reached");
  Cancel();
  EXPECT_EQ(hasStarted, false);
}

// Cancelling decides at once, so the test reads hasStarted directly. After confirming, the start
// still depends on the server's answer and has to be awaited.
TEST_F(RaceStart, PlayerDecidesWhetherToRaceBeforeMaintenance) {
  AnnounceMaintenance();
  EXPECT_EQ(StartAndReadQuestion(), "Server Maintenance");
  Cancel();
  EXPECT_EQ(hasStarted, false);

  EXPECT_EQ(StartAndReadQuestion(), "Server Maintenance");
  Confirm();
  EXPECT_TRUE(AwaitDecision());
}

// Only one of the two messages can be shown. The request must then be decided as false before
// StartRace returns, which is why nothing is played or awaited here; an undecided request would
// leave the caller waiting.
TEST_F(RaceStart, IsCancelledIfAnotherMessageHidesTheQuestion) {
  AnnounceMaintenance();
  ASSERT_TRUE(MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Network_HttpError(), nullptr));
  RequestStart();
  EXPECT_EQ(hasStarted, false);
}

// ---- the server

TEST_F(RaceStart, ServerReceivesCarAndRace) {
  RequestStart();
  EXPECT_TRUE(AwaitDecision());
  const Value sent = server.Sent("raceStart");
  EXPECT_EQ(sent["raceType"].AsText(), race->id);
  EXPECT_EQ(sent["carID"].AsText(), car->GUID());
  EXPECT_EQ(sent["raceLevel"].AsText(), race->level);
  EXPECT_EQ(sent["gridSize"].AsInt(), 1);
}

TEST_F(RaceStart, ServerSetsIdSeedAndDeadline) {
  // Static, so that the lambda can use it without a capture. The moment has long passed, so a race
  // with this deadline is over as soon as it starts, and its grace period too.
  static constexpr int64_t past = 1'700'000'000;  // Unix time
  server.SetAnswer([](const GameServerDouble::Request& request) {
    return GameServerDouble::Ok(request, Value::Map{{"raceID", "r77"}, {"seed", 12}, {"raceEnds", past}});
  });
  RequestStart();
  EXPECT_TRUE(AwaitDecision());
  const UserProgressData& progress = Storage::User().ProgressData();
  EXPECT_EQ(progress.currentRaceServerID, "r77");
  EXPECT_EQ(race->raceSeed, 12);
  EXPECT_TRUE(progress.IsPastRoundGracePeriod());
}

// Each refusal must end the start, be logged and free the interface. They differ only in whether
// the player sees a message.
TEST_F(RaceStart, RefusalByTheServerIsShownUnlessItIsExpected) {
  const struct {
    int error;
    bool showsMessage;
  } refusals[] = {
      {.error = ErrorCode::EVENT_NO_ROUND_SET, .showsMessage = true},
      {.error = ErrorCode::CALL_ERROR_ID_CALL_IN_PROGRESS, .showsMessage = false},
      {.error = ErrorCode::INVENTORY_DECLINED_GOLD_EXCHANGE, .showsMessage = false},
  };
  for (auto [error, showsMessage] : refusals) {
    SCOPED_TRACE(error);
    // Refuses only raceStart and accepts other calls, so the failure can't come from elsewhere.
    // The lambda holds its own copy of the error, because the server double uses it after this
    // statement.
    server.SetAnswer([error = error](const GameServerDouble::Request& request) {
      return request.call == "raceStart" ? GameServerDouble::Error(error) : GameServerDouble::Ok(request);
    });
    RequestStart();
    EXPECT_FALSE(AwaitDecision());
    EXPECT_TRUE(logged.Has(std::to_string(error)));
    // Gives the spinner time to disappear and the message time to open before both are checked.
    world::Play(1);
    EXPECT_FALSE(UI::Spinner::IsVisible()) << "the spinner blocks the interface";
    EXPECT_EQ(UIPopupManager::IsAnyPopupOpen(), showsMessage);
    // The first refusal opens a message and the second must not. Left open, the first message
    // would make the check of the second fail.
    UIPopupManager::CloseAllActivePopups();
  }
}
