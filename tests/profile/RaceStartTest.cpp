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
using Request = GameServerDouble::Request;
using UI::Popups::MessagePopup;

namespace {
constexpr int64_t minute = 60 * engine::Clock::TicksPerSecond;

struct RaceStart : Interface {
  GameServerDouble server;
  const Row<DChallenge> challenge = Data_Gameplay::Challenges().Daily_Distance();
  const Row<DRace> race = challenge->races[0];
  const engine::Shared<ChallengeInfo> daily = engine::MakeShared<ChallengeInfo>(challenge);
  const engine::Shared<UserCarData> car = engine::MakeShared<UserCarData>("guid-1", "civic");
  std::optional<bool> hasStarted;  // nullopt: not decided yet

  RaceStart() {
    Storage::ServerSettings().SetServerURL(server.Address());
    Storage::User().ProgressData().AddEventInfo(daily);
    challenge->SelectCar(car);
    SetCashEarned(0);  // below the event's cash limit, which would raise a question
  }
  // Specifies the server's answer to raceStart.
  void AnswerRaceStart(const std::function<GameServerDouble::Reply(const Request&)>& answer) {
    server.SetAnswer(
        [answer](const Request& request) { return request.call == "raceStart" ? answer(request) : GameServerDouble::Ok(request); });
  }
  void SetCashEarned(int cash) { daily->ParseCashCap(Value::Map{{"cashCap", Value::Map{{"max", 500}, {"earned", cash}}}}); }
  void RequestStart() {
    hasStarted.reset();
    race->StartRace({this, [this](bool started) { hasStarted = started; }});
  }
  std::string StartAndReadMessage() {  // returns the title of the message; "": none
    RequestStart();
    world::Play(1);
    const auto popup = popups->CurrentPopup().As<MessagePopup>();
    return popup ? popup->object->FindDescendant("Title")->Get<engine::TextLabel>()->Text() : "";
  }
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

TEST_F(RaceStart, AWreckedCarCannotRace) {
  car->ParseCarDamage(100, UnbiasedTime::Now() + minute, minute);
  for (const bool goesToGarage : {false, true}) {
    EXPECT_EQ(StartAndReadMessage(), "Your car is wrecked");
    if (goesToGarage) Confirm();
    else Cancel();
    EXPECT_EQ(hasStarted, false) << "goes to the garage: " << goesToGarage;
    EXPECT_FALSE(server.HasReceived("raceStart")) << "goes to the garage: " << goesToGarage;
    UIPopupManager::CloseAllActivePopups();
  }
}

TEST_F(RaceStart, PlayerCanCancelWhenTheCashLimitIsReached) {
  SetCashEarned(500);
  EXPECT_EQ(StartAndReadMessage(), "Cash Limit Reached");
  Cancel();
  EXPECT_EQ(hasStarted, false);
}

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
    AnswerRaceStart([error = error](const Request&) { return GameServerDouble::Error(error); });
    RequestStart();
    EXPECT_TRUE(world::Await([this] { return hasStarted.has_value(); }));
    EXPECT_EQ(hasStarted, false) << error;
    EXPECT_TRUE(logged.Has(std::to_string(error)));
    world::Play(1);
    EXPECT_FALSE(UI::Spinner::IsVisible()) << "the spinner blocks the interface after error " << error;
    EXPECT_EQ(UIPopupManager::IsAnyPopupOpen(), showsMessage);
    UIPopupManager::CloseAllActivePopups();
  }
}

TEST_F(RaceStart, PlayerDecidesWhetherToRaceBeforeMaintenance) {
  Storage::ServerSettings().TimeMaintenanceStarts = UnbiasedTime::Now() + 3 * minute;
  EXPECT_EQ(StartAndReadMessage(), "Server Maintenance");
  Cancel();
  EXPECT_EQ(hasStarted, false);

  EXPECT_EQ(StartAndReadMessage(), "Server Maintenance");
  Confirm();
  EXPECT_TRUE(world::Await([this] { return hasStarted.has_value(); }));
  EXPECT_EQ(hasStarted, true);
}

TEST_F(RaceStart, IsCancelledIfAnotherMessageHidesTheQuestion) {
  Storage::ServerSettings().TimeMaintenanceStarts = UnbiasedTime::Now() + 3 * minute;
  ASSERT_TRUE(MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Network_HttpError(), nullptr));
  RequestStart();
  EXPECT_EQ(hasStarted, false);
}

TEST_F(RaceStart, ServerReceivesCarAndRaceAndAssignsIdAndSeed) {
  static constexpr int64_t past = 1'700'000'000;  // Unix time
  AnswerRaceStart([](const Request& request) {
    return GameServerDouble::Ok(request, Value::Map{{"raceID", "r77"}, {"seed", 12}, {"raceEnds", past}});
  });
  RequestStart();
  EXPECT_TRUE(world::Await([this] { return hasStarted.has_value(); }));
  EXPECT_EQ(hasStarted, true);
  const UserProgressData& progress = Storage::User().ProgressData();
  EXPECT_EQ(progress.currentRaceServerID, "r77");
  EXPECT_EQ(race->raceSeed, 12);
  EXPECT_TRUE(progress.IsPastRoundGracePeriod());
  const Value sent = server.Sent("raceStart");
  EXPECT_EQ(sent["raceType"].AsText(), race->id);
  EXPECT_EQ(sent["carID"].AsText(), "guid-1");
  EXPECT_EQ(sent["raceLevel"].AsText(), race->level);
  EXPECT_EQ(sent["gridSize"].AsInt(), 1);
}
