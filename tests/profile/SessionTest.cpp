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

TEST_F(Session, FillsTheProfileAndTheDeviceRemembersIt) {
  ASSERT_EQ(Start(existingPlayer), ErrorCode::SUCCESS);
  EXPECT_TRUE(user().IsLoggedIn());
  EXPECT_TRUE(user().DidSwapUser());
  EXPECT_FALSE(user().IsNewUser());
  EXPECT_EQ(user().DisplayName() + user().CountryCode(), "AnnFR");
  EXPECT_TRUE(user().IsAdult());
  EXPECT_EQ(user().Cash() + user().Gold() + user().TotalStars(), 532);
  EXPECT_TRUE(user().GarageData().IsCarInGarage(Data_Cars::car().escort(), LoanedCars::Exclude));

  engine::Reset();  // the game restarts, and the server sends nothing new
  Storage::ServerSettings().SetServerURL(server.Address());
  user().LoadLocalCache();
  EXPECT_EQ(user().UserID(), 7);
  EXPECT_FLOAT_EQ(user().GarageData().GetCar("g2")->Damage(), .6f);
  EXPECT_EQ(user().InventoryData().GetNumberOfCarCards("civic"), 4);
  ASSERT_EQ(Start(R"({"userID": 7, "time": 1800000000, "maintenanceStarts": 1800003600})"), ErrorCode::SUCCESS);
  EXPECT_EQ(Storage::ServerSettings().TimeMaintenanceStarts, DateTimeHelpers::UnixTimeToTicks(1800003600)) << "players are warned";
  EXPECT_EQ(user().GarageData().GetNumberOfCarsInGarage(LoanedCars::Include), 2);
  EXPECT_FALSE(user().DidSwapUser());
}

TEST_F(Session, AnotherPlayerDoesNotInheritTheProfile) {
  for (const char* other : {R"({"userID": 8, "time": 1800000000, "displayName": "Bob"})",
           R"({"newUser": 1, "userID": 7, "time": 1800000000, "displayName": "Bob"})"}) {
    ASSERT_EQ(Start(existingPlayer), ErrorCode::SUCCESS);
    const Row<DGameMode> series = Data_Series::Series().Item(0);
    user().ProgressData().AddEventInfo(engine::MakeShared<SpecialEventInfo>(Data_Series::Series().Item(0)));
    ASSERT_EQ(Start(other), ErrorCode::SUCCESS);
    EXPECT_FALSE(user().ProgressData().DoesEventDataExist(series));
    EXPECT_EQ(user().IsNewUser(), std::string(other).find("newUser") != std::string::npos);
    EXPECT_EQ(user().GarageData().GetNumberOfCarsInGarage(LoanedCars::Include) + user().Cash() +
            user().InventoryData().GetNumberOfCarCards("civic"),
        0);
    EXPECT_EQ(user().DisplayName(), "Bob");
    EXPECT_TRUE(user().IsLoggedIn());
  }
}

TEST_F(Session, TheSameIdOnAnotherServerIsAnotherPlayer) {
  const auto completeTutorials = [] {  // true if the progress has to be sent to the server
    user().TutorialData().SetAllTutorialsAsCompleted();
    Value::Map call;
    user().ProgressData().GetMiscData(call);
    return call["data"].Has("tutorial");
  };
  ASSERT_EQ(Start(existingPlayer), ErrorCode::SUCCESS);
  EXPECT_TRUE(completeTutorials());
  AwaitAnswer([](auto callback) { user().ProgressData().SendMiscDataIfRequired(callback); });

  engine::Reset();  // the game restarts
  Storage::ServerSettings().SetServerURL(server.Address());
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

TEST_F(Session, APlayerUnknownToTheServerStartsAgain) {
  const auto isForgotten = [] {
    return !user().IsLoggedIn() && !user().UserID() && !user().GarageData().GetNumberOfCarsInGarage(LoanedCars::Include);
  };
  ASSERT_EQ(Start(existingPlayer), ErrorCode::SUCCESS);
  EXPECT_EQ(Start("{}"), ErrorCode::PARSE_SERVER_DATA_FAILURE);
  EXPECT_EQ(user().UserID(), 7) << "an empty answer doesn't mean that the player is unknown";
  EXPECT_TRUE(user().GarageData().GetNumberOfCarsInGarage(LoanedCars::Include))
      << "an empty answer doesn't mean that the player is unknown";
  ASSERT_EQ(Start(R"({"time": 1800000000})"), ErrorCode::SUCCESS);
  EXPECT_TRUE(isForgotten());
  ASSERT_EQ(Start(existingPlayer), ErrorCode::SUCCESS);
  EXPECT_EQ(AwaitAnswer([](auto callback) { user().DeleteAccount(callback); }), ErrorCode::SUCCESS);
  EXPECT_TRUE(isForgotten());
}

TEST_F(Session, KeepsTheServersTimeInEveryTimeZone) {
  const auto live = [](const char* zone) {
    setenv("TZ", zone, 1);
    tzset();
    return UnbiasedTime::Now();
  };
  ASSERT_EQ(Start(existingPlayer), ErrorCode::SUCCESS);
  const int64_t here = live("UTC"), there = live("XST-9");
  EXPECT_LT(there - here, 60 * engine::Clock::TicksPerSecond);
  unsetenv("TZ");
  tzset();

  // The device's clock was corrected.
  engine::Clock::SetUtcTicks(engine::Clock::UtcTicks() + 3 * 3600 * engine::Clock::TicksPerSecond);
  Answer("sessionUpdateTimes", R"({"time": 1800000009})");
  AwaitAnswer([](const auto& answer) { Data_Common::ServerCalls().sessionUpdateTimes()->Call(Value::List{}, answer); });
  EXPECT_LT(std::abs(UnbiasedTime::Now() - here), 60 * engine::Clock::TicksPerSecond);

  Answer("raceStart", R"({"time": 1799990000})");  // a repeated call gets its first answer again, and so an earlier time
  AwaitAnswer([](const auto& answer) { Data_Common::ServerCalls().raceStart()->Call(Value::List{"Race", "g1", "L", 1}, answer); });
  EXPECT_LT(std::abs(UnbiasedTime::Now() - here), 60 * engine::Clock::TicksPerSecond);
}

TEST_F(Session, SectionsOfTheWrongTypeAreIgnored) {
  ASSERT_EQ(Start(existingPlayer), ErrorCode::SUCCESS);
  for (const char* section : {R"("cars": 5)", R"("cars": {"g1": 3})", R"("cars": {"g1": {"name": 1, "upgrade": "x"}})",
           R"("cars": {"g1": {"name": "civic", "display": [], "upgrade": {}, "bodykitSlots": 1}})", R"("items": "all")",
           R"("items": {"c_Gold": "much"})", R"("carParts": {"civic": 3})", R"("skipDetails": {"next": "soon"})",
           R"("versus": [1])", R"("versus": {"Versus_4p": 3})", R"("challenges": 2)", R"("specialEvents": {"1": {"stringID": 4}})",
           R"("chainEvents": [])", R"("times": "now")", R"("filtering": [1])", R"("filtering": {"maxCalls": "x"})",
           R"("prizes": [1, {"id": 3}])", R"("data": {"tutorial": 3})",
           R"("data": {"stats": "[]", "playTime": "x", "settings": "{\"steer\": 3}"})", R"("missionsMeta": 1)",
           R"("deprecatedCars": 1)", R"("economy": 1)",
           R"("news": 1, "avatarSource": "x", "age": [], "language": 5, "country": 3, "userSettingsPushNotifications": "x")"}) {
    static int stars = 100;
    ++stars;
    const std::string answer = R"({"userID": 7, "time": 1800000000, "totalStars": )" + std::to_string(stars) + ", " + section + "}";
    EXPECT_EQ(Start(answer.c_str()), ErrorCode::SUCCESS) << section;
    EXPECT_EQ(user().TotalStars(), stars) << section;
    EXPECT_EQ(user().DisplayName(), "Ann") << section;
    EXPECT_EQ(user().Gold(), 20) << section;
    EXPECT_TRUE(user().GarageData().GetCar("g1")) << section;
    EXPECT_TRUE(user().GarageData().GetCar("g1")->IsDataInitialised()) << section;
    EXPECT_EQ(ServerCallFiltering::MAX_QUERIES.value, 40) << section;
  }
}

TEST_F(Session, OnlyRequestsWhatTheDeviceLacks) {
  // Returns the sections of the profile that the server may omit, since the device has them already.
  const auto hidden = [&] {
    std::string flags;
    const Value sent = Sent("sessionInit");
    for (auto& [name, value] : sent.AsMap())
      if (name.starts_with("hide") && value.AsLong() == 1) flags += name.substr(4) + " ";
    return flags;
  };
  Start(existingPlayer);
  EXPECT_EQ(hidden(), "") << "a new device has nothing yet";
  Start(existingPlayer);
  EXPECT_EQ(hidden(), "Missions Garage Inventory Cases Skip Gifts UpgradeCards ")
      << "the miscellaneous data must come until the tutorial is over";
  Storage::Set("activeCall", "carUpgrade");  // the game ended during a call
  Start(existingPlayer);
  EXPECT_EQ(hidden(), "Missions Inventory Cases Skip Gifts UpgradeCards ");
  server.SetAnswer([](const GameServerDouble::Request&) { return GameServerDouble::Reply{"<html>"}; });
  AwaitAnswer([](auto callback) { Data_Common::ServerCalls().caseSetSlot()->Call(Value::Map{}, callback); });
  UseSpecifiedAnswers();
  Start(existingPlayer);
  EXPECT_EQ(hidden(), "Missions Garage Inventory Skip Gifts UpgradeCards ")
      << "after an unreadable answer, the cases are requested again";
  Storage::Set("RefreshUserInfo", true);
  Start(existingPlayer);
  EXPECT_EQ(hidden(), "");
  Refuse("sessionInit", 500);
  EXPECT_EQ(Start(existingPlayer), 500);
  EXPECT_FALSE(Storage::Get("RefreshUserInfo", false)) << "the sections to request replace the flag";
  Allow("sessionInit");
  Start(existingPlayer);
  EXPECT_EQ(hidden(), "") << "the next session still requests everything";
  Start(existingPlayer);
  EXPECT_EQ(hidden(), "Missions Garage Inventory Cases Skip Gifts UpgradeCards ");

  engine::Settings::Save();
  engine::Files::WriteAllText(engine::Files::DataFolder() + "/settings.json", "damaged");
  engine::Reset();
  Storage::ServerSettings().SetServerURL(server.Address());
  Start(existingPlayer);
  EXPECT_EQ(hidden(), "") << "the restored settings are older than the server's data";
  EXPECT_EQ(user().Gold(), 20);
}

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
