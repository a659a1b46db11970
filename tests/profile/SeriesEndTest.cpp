// The end of a series: its car, its cases, and what the player sees.
#include "engine/interface/Template.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/series/Series.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"

// A series has ended that lent its car to the player, an escort with upgrades.
struct SeriesOver : Player {
  enum class Result { Lost, Won };

  static UserGarageData& garage() { return user().GarageData(); }
  void StartAfterSeries(Result result) {
    Value profile = engine::ReadJson(existingPlayer);
    profile.EditMap()["cars"].EditMap()["g2"].Set("loanExpires", 1'799'999'000);
    profile.Set("specialEvents",
        Value::Map{{"1",
            Value::Map{{"stringID", "HeroEscort"}, {"instanceID", 5}, {"carID", "g2"}, {"startDate", 1'799'000'000},
                {"endDate", 1'799'999'000}, {result == Result::Won ? "complete" : "expired", 1}}}});
    Start(engine::WriteJson(profile).c_str());
    engine::Templates::Make("ui/UI", nullptr)->Get<UIScreenManager>()->SetEnabled(false);
    ASSERT_TRUE(garage().IsCarInGarage("escort", LoanedCars::Include));
    ASSERT_FALSE(garage().IsCarInGarage("escort", LoanedCars::Exclude));
  }
  // Has the home screen detect the end and show its result, which the player closes.
  static void SeeResult() {
    user().ProgressData().CheckSpecialEventsCompletion();
    const auto popup = [] { return UIPopupManager::Instance()->GetPopupInstance(UIPopupType::SpecialEvent_Complete); };
    ASSERT_TRUE(world::Await([&] { return bool(popup()); }));
    world::Play(2);
    popup()->ClosePopup();
    EXPECT_TRUE(world::Await([&] { return !popup(); }));
  }
};

TEST_F(SeriesOver, TheWinnerKeepsItsCar) {
  StartAfterSeries(Result::Won);
  const int pointsBefore = user().LevelPoints();
  Answer("raceSpecialEventAcknowledge", R"({"won": 1})");
  SeeResult();
  EXPECT_TRUE(garage().IsCarInGarage("escort", LoanedCars::Exclude));
  EXPECT_GT(user().LevelPoints(), pointsBefore) << "the upgrades of the car don't count for the player's level";
  EXPECT_NE(UIScreenManager::CurrentScreen(), UIScreenType::Rewards);
}

TEST_F(SeriesOver, OthersGetACaseInstead) {
  StartAfterSeries(Result::Lost);
  Answer("raceSpecialEventAcknowledge", R"({"won": 0, "pendingCases": {"p": {"type": "LevelUp", "category": "instant"}}})");
  SeeResult();
  EXPECT_FALSE(garage().IsCarInGarage("escort", LoanedCars::Include));
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::Rewards) << "the case isn't opened";
}

TEST_F(SeriesOver, ItsCarStaysUntilTheServerHasConfirmedTheEnd) {
  StartAfterSeries(Result::Lost);
  Refuse("raceSpecialEventAcknowledge", ErrorCode::UNKNOWN_ERROR);
  user().ProgressData().CheckSpecialEventsCompletion();
  EXPECT_TRUE(world::Await([] { return Data_Common::ServerCalls().raceSpecialEventAcknowledge()->CanStartCall(); }));
  world::Play(2);  // the failure sends the player back to the start screen
  EXPECT_TRUE(garage().IsCarInGarage("escort", LoanedCars::Include));

  Allow("raceSpecialEventAcknowledge");
  Answer("raceSpecialEventAcknowledge", R"({"won": 0})");
  SeeResult();
  EXPECT_FALSE(garage().IsCarInGarage("escort", LoanedCars::Include));
}

TEST_F(Player, ClaimsTheCaseOfASeriesChapterOnce) {
  const Row<DSpecialEvent> series = Data_Series::Series().HeroEscort();
  const Row<DLadderRound> chapter = series->rounds[0];
  Value profile = engine::ReadJson(existingPlayer);
  profile.Set("specialEvents",
      Value::Map{{"1",
          Value::Map{{"stringID", series->id}, {"instanceID", 5}, {"carID", "g2"}, {"startDate", 1'799'999'000},
              {"endDate", 1'800'900'000}, {"pendingPrize", "SeriesChapterEscort_Round01"},
              {"progress", Value::Map{{chapter->id, Value::Map{{"userProgress", int(chapter->races.size())}}}}}}}});
  Start(engine::WriteJson(profile).c_str());
  engine::Templates::Make("ui/UI", nullptr)->Get<UIScreenManager>()->SetEnabled(false);
  const auto event = [&] { return user().ProgressData().GetSpecialEventInfo(series); };
  ASSERT_TRUE(event()->ClaimableCase());
  EXPECT_EQ(event()->ClaimableCaseRound(), chapter) << "the case belongs to the completed chapter";
  Answer("caseSetPending",
      R"({"pendingCases": {"p": {"caseID": "SeriesChapterEscort_Round01", "type": "SeriesChapter", "category": "instant"}}})");
  event()->ClaimCase();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }))
      << "the rewards screen isn't opened";
  EXPECT_EQ(Sent("caseSetPending")["caseID"].AsText(), "SeriesChapterEscort_Round01");
  EXPECT_FALSE(event()->ClaimableCase());
}

TEST_F(Interface, TheCaseOfAChainEventIsOpenedImmediately) {
  GameServerDouble server;
  server.SetAnswer([](const GameServerDouble::Request& request) {
    const engine::Value prize =
        engine::ReadJson(R"({"type": "LevelUp", "category": "instant", "contents": {"items": {"c_Cash": 5}}})");
    return GameServerDouble::Ok(request, {{"status", "ok"}, {"pendingCases", engine::Value::Map{{"p", prize}}}});
  });
  Storage::ServerSettings().SetServerURL(server.Address());
  ChainEventInfo event(Data_Events::ChainEvents().Item(0));
  event.ParseServerData(engine::Value::Map{{"entered", 1}, {"state", "completed"}});
  event.Claim({});
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
}
