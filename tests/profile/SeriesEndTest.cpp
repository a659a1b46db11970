// The end of a series: its car, its cases, and the messages to the player.
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"
#include "tests/toolkit/framework/PopupsOnly.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"

// A series has ended that lent its car to the player, an escort with upgrades.
struct SeriesOver : Player {
  enum class Result { Lost, Won };

  static UserGarageData& GarageData() { return User().GarageData(); }
  void StartAfterSeries(Result result) {
    constexpr int64_t end = sessionStart - 1000;
    const Value series = Value::Map{{"stringID", "HeroEscort"}, {"instanceID", 5}, {"carID", "g2"}, {"startDate", end - 1'000'000},
        {"endDate", end}, {result == Result::Won ? "complete" : "expired", 1}};
    Value profile = engine::ReadJson(existingPlayer);
    profile.EditMap()["cars"].EditMap()["g2"].Set("loanExpires", end);
    profile.Set("specialEvents", Value::Map{{"1", series}});
    Start(profile);
    MakePopupsOnly();
    ASSERT_TRUE(GarageData().IsCarInGarage("escort", LoanedCars::Include));
    ASSERT_FALSE(GarageData().IsCarInGarage("escort", LoanedCars::Exclude));
  }
  // Has the home screen detect the end and show its result, which the player closes.
  static void SeeResult() {
    User().ProgressData().CheckSpecialEventsCompletion();
    const auto popup = [] { return UIPopupManager::Instance()->GetPopupInstance(UIPopupType::SpecialEvent_Complete); };
    ASSERT_TRUE(world::Await([&] { return bool(popup()); }));
    world::Play(2);
    popup()->ClosePopup();
    EXPECT_TRUE(world::Await([&] { return !popup(); }));
  }
};

TEST_F(SeriesOver, TheWinnerKeepsItsCar) {
  StartAfterSeries(Result::Won);
  const int pointsBefore = User().LevelPoints();
  Answer("raceSpecialEventAcknowledge", R"({"won": 1})");
  SeeResult();
  EXPECT_TRUE(GarageData().IsCarInGarage("escort", LoanedCars::Exclude));
  EXPECT_GT(User().LevelPoints(), pointsBefore) << "the upgrades of the car don't count for the player's level";
  EXPECT_NE(UIScreenManager::CurrentScreen(), UIScreenType::Rewards);
}

TEST_F(SeriesOver, OthersGetACaseInstead) {
  StartAfterSeries(Result::Lost);
  // LevelUp: any type of case that can be opened at once
  Answer("raceSpecialEventAcknowledge", R"({"won": 0, "pendingCases": {"p": {"type": "LevelUp", "category": "instant"}}})");
  SeeResult();
  EXPECT_FALSE(GarageData().IsCarInGarage("escort", LoanedCars::Include));
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::Rewards) << "the case isn't opened";
}

TEST_F(SeriesOver, ItsCarStaysUntilTheServerHasConfirmedTheEnd) {
  StartAfterSeries(Result::Lost);
  Refuse("raceSpecialEventAcknowledge", ErrorCode::UNKNOWN_ERROR);
  User().ProgressData().CheckSpecialEventsCompletion();
  EXPECT_TRUE(world::Await([] { return !IsCallRunning(Data_Common::ServerCalls().raceSpecialEventAcknowledge()); }));
  world::Play(2);  // the failure sends the player back to the start screen
  EXPECT_TRUE(GarageData().IsCarInGarage("escort", LoanedCars::Include));

  Allow("raceSpecialEventAcknowledge");
  Answer("raceSpecialEventAcknowledge", R"({"won": 0})");
  SeeResult();
  EXPECT_FALSE(GarageData().IsCarInGarage("escort", LoanedCars::Include));
}
