// The end of a series: its car, its cases, and the messages to the player.
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"
#include "tests/toolkit/framework/PopupsOnly.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"

// A series has ended that lent its car to the player: the escort of existingPlayer, which has upgrades.
struct SeriesOver : Player {
  static UserGarageData& GarageData() { return User().GarageData(); }
  static bool HasCar() { return GarageData().IsCarInGarage("escort", LoanedCars::Include); }
  static bool OwnsCar() { return GarageData().IsCarInGarage("escort", LoanedCars::Exclude); }

  // outcome: "complete" if the player has won all races, "expired" if the time was over before
  void StartAfterSeries(const char* outcome) {
    constexpr int64_t end = sessionStart - 1000;
    const Value series = Value::Map{{"stringID", "HeroEscort"}, {"instanceID", 5}, {"carID", "g2"}, {"startDate", end - 1'000'000},
        {"endDate", end}, {outcome, 1}};
    Value profile = engine::ReadJson(existingPlayer);
    profile.EditMap()["cars"].EditMap()["g2"].Set("loanExpires", end);
    profile.Set("specialEvents", Value::Map{{"1", series}});
    Start(profile);
    MakePopupsOnly();
    ASSERT_TRUE(HasCar());
    ASSERT_FALSE(OwnsCar());
  }
  // Has the home screen detect the end and show its result, which the player closes.
  static void SeeResult() {
    User().ProgressData().CheckSpecialEventsCompletion();
    const auto popup = [] { return UIPopupManager::Instance()->GetPopupInstance(UIPopupType::SpecialEvent_Complete); };
    ASSERT_TRUE(world::Await([&] { return bool(popup()); }));
    world::Play(2);  // until the popup can be closed
    popup()->ClosePopup();
    EXPECT_TRUE(world::Await([&] { return !popup(); }));
  }
};

TEST_F(SeriesOver, TheWinnerKeepsItsCar) {
  StartAfterSeries("complete");
  const int pointsBefore = User().LevelPoints();
  Answer("raceSpecialEventAcknowledge", R"({"won": 1})");
  SeeResult();
  EXPECT_TRUE(OwnsCar());
  EXPECT_GT(User().LevelPoints(), pointsBefore) << "the upgrades of the car don't count for the player's level";
  EXPECT_NE(UIScreenManager::CurrentScreen(), UIScreenType::Rewards);
}

TEST_F(SeriesOver, OthersGetACaseInstead) {
  StartAfterSeries("expired");
  // LevelUp: any type of case that can be opened at once
  Answer("raceSpecialEventAcknowledge", R"({"won": 0, "pendingCases": {"p": {"type": "LevelUp", "category": "instant"}}})");
  SeeResult();
  EXPECT_FALSE(HasCar());
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::Rewards) << "the case isn't opened";
}

TEST_F(SeriesOver, ItsCarStaysUntilTheServerHasConfirmedTheEnd) {
  StartAfterSeries("expired");
  Refuse("raceSpecialEventAcknowledge", ErrorCode::UNKNOWN_ERROR);
  User().ProgressData().CheckSpecialEventsCompletion();
  EXPECT_TRUE(world::Await([] { return !IsCallRunning(Data_Common::ServerCalls().raceSpecialEventAcknowledge()); }));
  world::Play(2);  // the failure sends the player back to the start screen
  EXPECT_TRUE(HasCar());

  Allow("raceSpecialEventAcknowledge");
  Answer("raceSpecialEventAcknowledge", R"({"won": 0})");
  SeeResult();
  EXPECT_FALSE(HasCar());
}
