#include <ctime>
#include "core/UnbiasedTime.h"
#include "core/extensions/CoreExtensions.h"
#include "engine/storage/Files.h"
#include "engine/storage/Settings.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/series/Series.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerCallFiltering.h"
#include "tests/profile/Player.h"

struct Session : Player {};

TEST_F(Session, FillsTheProfile) {
  ASSERT_EQ(Start(existingPlayer), ErrorCode::SUCCESS);
  EXPECT_TRUE(user().IsLoggedIn());
  EXPECT_TRUE(user().DidSwapUser());
  EXPECT_FALSE(user().IsNewUser());
  EXPECT_EQ(user().DisplayName(), "Ann");
  EXPECT_EQ(user().CountryCode(), "FR");
  EXPECT_TRUE(user().IsAdult());
  EXPECT_EQ(user().Cash(), 500);
  EXPECT_EQ(user().Gold(), 20);
  EXPECT_EQ(user().TotalStars(), 12);
  EXPECT_TRUE(user().GarageData().IsCarInGarage(Data_Cars::car().escort(), LoanedCars::Exclude));
}

TEST_F(Session, TheDeviceRemembersWhatTheServerOmits) {
  ASSERT_EQ(Start(existingPlayer), ErrorCode::SUCCESS);
  RestartGame();
  user().LoadLocalCache();
  EXPECT_EQ(user().UserID(), 7);
  EXPECT_FLOAT_EQ(user().GarageData().GetCar("g2")->Damage(), .6f);
  EXPECT_EQ(user().InventoryData().GetNumberOfCarCards("civic"), 4);

  ASSERT_EQ(Start(R"({"userID": 7, "time": 1800000000})"), ErrorCode::SUCCESS);
  EXPECT_EQ(user().GarageData().GetNumberOfCarsInGarage(LoanedCars::Include), 2);
  EXPECT_FALSE(user().DidSwapUser());
}

TEST_F(Session, ReceivesTheTimeOfMaintenance) {
  ASSERT_EQ(Start(R"({"userID": 7, "time": 1800000000, "maintenanceStarts": 1800003600})"), ErrorCode::SUCCESS);
  EXPECT_EQ(Storage::ServerSettings().TimeMaintenanceStarts, DateTimeHelpers::UnixTimeToTicks(1800003600));
}

TEST_F(Session, AnotherPlayerDoesNotInheritTheProfile) {
  const struct {
    const char* profile;
    bool isNew;
  } others[] = {{R"({"userID": 8, "time": 1800000000, "displayName": "Bob"})", false},
      {R"({"userID": 7, "time": 1800000000, "displayName": "Bob", "newUser": 1})", true}};
  for (auto& [profile, isNew] : others) {
    SCOPED_TRACE(profile);
    ASSERT_EQ(Start(existingPlayer), ErrorCode::SUCCESS);
    const Row<DSpecialEvent> series = Data_Series::Series().Item(0);
    user().ProgressData().AddEventInfo(engine::MakeShared<SpecialEventInfo>(series));

    ASSERT_EQ(Start(profile), ErrorCode::SUCCESS);
    EXPECT_TRUE(user().IsLoggedIn());
    EXPECT_EQ(user().IsNewUser(), isNew);
    EXPECT_EQ(user().DisplayName(), "Bob");
    EXPECT_FALSE(user().ProgressData().DoesEventDataExist(series));
    EXPECT_EQ(user().GarageData().GetNumberOfCarsInGarage(LoanedCars::Include), 0);
    EXPECT_EQ(user().Cash(), 0);
    EXPECT_EQ(user().InventoryData().GetNumberOfCarCards("civic"), 0);
  }
}

TEST_F(Session, TheSameIdOnAnotherServerIsAnotherPlayer) {
  // Returns true if the progress has to be sent to the server.
  const auto completeTutorials = [] {
    user().TutorialData().SetAllTutorialsAsCompleted();
    Value::Map call;
    user().ProgressData().GetMiscData(call);
    return call["data"].Has("tutorial");
  };
  ASSERT_EQ(Start(existingPlayer), ErrorCode::SUCCESS);
  EXPECT_TRUE(completeTutorials());
  AwaitAnswer([](auto callback) { user().ProgressData().SendMiscDataIfRequired(callback); });

  RestartGame();
  Storage::Delete("server_address");  // as if the player had used the game's own server with an earlier version
  ASSERT_EQ(Start(R"({"userID": 7, "time": 1800000000, "cars": {"g9": {"name": "civic"}}})"), ErrorCode::SUCCESS);
  EXPECT_EQ(user().GarageData().GetNumberOfCarsInGarage(LoanedCars::Include), 1);
  EXPECT_TRUE(user().GarageData().GetCar("g9"));
  EXPECT_EQ(user().Gold(), 0);
  EXPECT_TRUE(completeTutorials()) << "each server needs its own copy of the progress";
}

// A slow start is reported together with the tutorial progress. Reading that before the answer arrives must not reset it.
TEST_F(Session, ASlowAnswerDoesNotRevertTutorials) {
  const auto isPending = std::make_shared<std::atomic<bool>>(true);
  server.SetAnswer([=](const GameServerDouble::Request& request) {
    const bool isStart = request.call == "sessionInit";
    while (isStart && *isPending) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    const Value lessons = Value::Map{{"tutorial", R"({"Training": 99})"}};
    return GameServerDouble::Ok(
        request, {{"status", "ok"}, {"userID", 7}, {"time", 1'800'000'000}, {"data", lessons}}, isStart ? "session-1" : "");
  });
  AwaitAnswer([&](const auto& answer) {
    user().InitUserAndServer(answer);
    EXPECT_TRUE(world::Await([&] { return !Sent("sessionInit").IsNone(); }));
    world::Play(1);
    *isPending = false;
  });
  EXPECT_EQ(user().TutorialData().GetTutorialProgress(Tutorial::Training), 99);
}

TEST_F(Session, AnEmptyAnswerKeepsThePlayer) {
  ASSERT_EQ(Start(existingPlayer), ErrorCode::SUCCESS);
  EXPECT_EQ(Start("{}"), ErrorCode::PARSE_SERVER_DATA_FAILURE);
  EXPECT_EQ(user().UserID(), 7);
  EXPECT_EQ(user().GarageData().GetNumberOfCarsInGarage(LoanedCars::Include), 2);
}

TEST_F(Session, APlayerUnknownToTheServerStartsAgain) {
  const auto expectNoPlayer = [] {
    EXPECT_FALSE(user().IsLoggedIn());
    EXPECT_EQ(user().UserID(), 0);
    EXPECT_EQ(user().GarageData().GetNumberOfCarsInGarage(LoanedCars::Include), 0);
  };
  ASSERT_EQ(Start(existingPlayer), ErrorCode::SUCCESS);
  ASSERT_EQ(Start(R"({"time": 1800000000})"), ErrorCode::SUCCESS);
  expectNoPlayer();
  ASSERT_EQ(Start(existingPlayer), ErrorCode::SUCCESS);
  EXPECT_EQ(AwaitAnswer([](auto callback) { user().DeleteAccount(callback); }), ErrorCode::SUCCESS);
  expectNoPlayer();
}

// ---- the server's time

struct SessionTime : Session {
  SessionTime() { Start(existingPlayer); }
  static void ExpectUnchanged(int64_t timeBefore) {
    EXPECT_LT(std::abs(UnbiasedTime::Now() - timeBefore), 60 * engine::Clock::TicksPerSecond);
  }
};

TEST_F(SessionTime, DoesNotDependOnTheTimeZone) {
  const auto setZone = [](const char* zone) {
    setenv("TZ", zone, 1);
    tzset();
  };
  setZone("UTC");
  const int64_t before = UnbiasedTime::Now();
  setZone("XST-9");
  ExpectUnchanged(before);
  unsetenv("TZ");
  tzset();
}

TEST_F(SessionTime, SurvivesACorrectionOfTheDevicesClock) {
  const int64_t before = UnbiasedTime::Now();
  engine::Clock::SetUtcTicks(engine::Clock::UtcTicks() + 3 * 3600 * engine::Clock::TicksPerSecond);
  Answer("sessionUpdateTimes", R"({"time": 1800000009})");
  AwaitAnswer([](const auto& answer) { Data_Common::ServerCalls().sessionUpdateTimes()->Call(Value::List{}, answer); });
  ExpectUnchanged(before);
}

TEST_F(SessionTime, IgnoresTheEarlierTimeOfARepeatedAnswer) {
  const int64_t before = UnbiasedTime::Now();
  Answer("raceStart", R"({"time": 1799990000})");  // a call that is sent again gets its first answer again
  AwaitAnswer([](const auto& answer) { Data_Common::ServerCalls().raceStart()->Call(Value::List{"Race", "g1", "L", 1}, answer); });
  ExpectUnchanged(before);
}

// ---- sections of the profile

TEST_F(Session, SectionsOfTheWrongTypeAreIgnored) {
  ASSERT_EQ(Start(existingPlayer), ErrorCode::SUCCESS);
  int stars = 100;  // different in each answer, to see that its valid parts are still read
  for (const char* section : {R"("cars": 5)", R"("cars": {"g1": 3})", R"("cars": {"g1": {"name": 1, "upgrade": "x"}})",
           R"("cars": {"g1": {"name": "civic", "display": [], "upgrade": {}, "bodykitSlots": 1}})", R"("items": "all")",
           R"("items": {"c_Gold": "much"})", R"("carParts": {"civic": 3})", R"("skipDetails": {"next": "soon"})",
           R"("versus": [1])", R"("versus": {"Versus_4p": 3})", R"("challenges": 2)", R"("specialEvents": {"1": {"stringID": 4}})",
           R"("chainEvents": [])", R"("times": "now")", R"("filtering": [1])", R"("filtering": {"maxCalls": "x"})",
           R"("prizes": [1, {"id": 3}])", R"("data": {"tutorial": 3})",
           R"("data": {"stats": "[]", "playTime": "x", "settings": "{\"steer\": 3}"})", R"("missionsMeta": 1)",
           R"("deprecatedCars": 1)", R"("economy": 1)",
           R"("news": 1, "avatarSource": "x", "age": [], "language": 5, "country": 3, "userSettingsPushNotifications": "x")"}) {
    SCOPED_TRACE(section);
    ++stars;
    const std::string answer = R"({"userID": 7, "time": 1800000000, "totalStars": )" + std::to_string(stars) + ", " + section + "}";
    EXPECT_EQ(Start(answer.c_str()), ErrorCode::SUCCESS);
    EXPECT_EQ(user().TotalStars(), stars);
    EXPECT_EQ(user().DisplayName(), "Ann");
    EXPECT_EQ(user().Gold(), 20);
    ASSERT_TRUE(user().GarageData().GetCar("g1"));
    EXPECT_TRUE(user().GarageData().GetCar("g1")->IsDataInitialised());
    EXPECT_EQ(ServerCallFiltering::MAX_QUERIES.value, 40);
  }
}

// When a session starts, the game lists the sections that the device has already, so that the server can omit them.
struct OmittedSections : Session {
  // The miscellaneous data isn't among them, since the server has to send it until the tutorial is over.
  const std::string allCached = "Missions Garage Inventory Cases Skip Gifts UpgradeCards ";

  OmittedSections() { Start(existingPlayer); }
  std::string StartAndListOmitted() {
    Start(existingPlayer);
    return ListOmitted();
  }
  std::string ListOmitted() {
    std::string sections;
    const Value sent = Sent("sessionInit");
    for (auto& [name, value] : sent.AsMap())
      if (name.starts_with("hide") && value.AsLong() == 1) sections += name.substr(4) + " ";
    return sections;
  }
};

TEST_F(OmittedSections, AreThoseThatTheFirstSessionHasDelivered) {
  EXPECT_EQ(ListOmitted(), "") << "a new device has nothing yet";
  EXPECT_EQ(StartAndListOmitted(), allCached);
}

TEST_F(OmittedSections, DoNotIncludeThatOfAnInterruptedCall) {
  Storage::Set("activeCall", "carUpgrade");  // the game ended during this call
  EXPECT_EQ(StartAndListOmitted(), "Missions Inventory Cases Skip Gifts UpgradeCards ") << "the garage is requested again";
  EXPECT_EQ(StartAndListOmitted(), allCached);
}

TEST_F(OmittedSections, DoNotIncludeThatOfAnUnreadableAnswer) {
  server.SetAnswer([](const GameServerDouble::Request&) { return GameServerDouble::Reply{"<html>"}; });
  AwaitAnswer([](auto callback) { Data_Common::ServerCalls().caseSetSlot()->Call(Value::Map{}, callback); });
  UseSpecifiedAnswers();
  EXPECT_EQ(StartAndListOmitted(), "Missions Garage Inventory Skip Gifts UpgradeCards ") << "the cases are requested again";
}

TEST_F(OmittedSections, AreNoneUntilARequestedRefreshHasSucceeded) {
  Storage::Set("RefreshUserInfo", true);
  Refuse("sessionInit", 500);
  EXPECT_EQ(Start(existingPlayer), 500);
  EXPECT_EQ(ListOmitted(), "");
  Allow("sessionInit");
  EXPECT_EQ(StartAndListOmitted(), "");
  EXPECT_EQ(StartAndListOmitted(), allCached);
}

TEST_F(OmittedSections, AreNoneAfterTheSettingsWereRestored) {
  engine::Settings::Save();
  engine::Files::WriteAllText(engine::Files::DataFolder() + "/settings.json", "damaged");
  RestartGame();
  EXPECT_EQ(StartAndListOmitted(), "") << "the previous file, which the game restores, is older than the server's data";
  EXPECT_EQ(user().Gold(), 20);
}

// ---- polling

TEST_F(Session, PollsForNews) {
  Answer("sessionUpdateTimes", R"({"time": 1800000300, "notifications": 5, "prizes": 6, "news": 0})");
  Start(R"({"userID": 7, "time": 1800000000, "times": {"pollInterval": 100, "notifications": 4, "prizes": 4}})");
  world::Await([&] { return user().IsSessionRoutineRunning(); });
  server.Calls();
  world::Play(99);
  EXPECT_EQ(server.Calls(), "");
  world::Play(3);
  EXPECT_TRUE(world::Await([&] { return Sent("profileGetPrizes").IsMap(); }));
  EXPECT_EQ(server.Calls(), "sessionUpdateTimes SessionGetNotifications profileGetPrizes");
}

TEST_F(Session, ReloadsAllTimersIfTheServersClockWasSetBack) {
  Answer("sessionUpdateTimes", R"({"time": 1799996400})");
  Start(R"({"userID": 7, "time": 1800000000, "times": {"pollInterval": 100, "notifications": 4, "prizes": 4}})");
  world::Await([&] { return user().IsSessionRoutineRunning(); });
  world::Play(102);
  EXPECT_TRUE(world::Await([&] { return Sent("sessionWhoAmI").IsMap(); }));
}
