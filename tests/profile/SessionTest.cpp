// The start of a session: how the game takes over the profile that the server sends.
#include <future>
#include "core/extensions/DateTimeHelpers.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/series/Series.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerCallFiltering.h"
#include "tests/profile/Player.h"

// Checks what the game makes of the profile in the answer to sessionInit: the tests start sessions
// against a server double and then read the user's data objects. Start sends the given answer as
// it is, while StartWith completes a partial one, so "{}" fails with the first and succeeds with
// the second. Many tests begin with existingPlayer, so that a second answer meets a filled profile
// and shows which parts are kept, replaced or cleared. RestartGame drops the state in memory but
// not the values stored on the device.
struct Session : Player {};

// ---- the player

TEST_F(Session, FillsTheProfile) {
  ASSERT_EQ(Start(existingPlayer), ErrorCode::SUCCESS);
  EXPECT_TRUE(User().IsLoggedIn());
  EXPECT_TRUE(User().DidSwapUser()) << "the device had no player before";
  EXPECT_FALSE(User().IsNewUser());
  EXPECT_EQ(User().DisplayName(), "Ann");
  EXPECT_EQ(User().CountryCode(), "FR");
  EXPECT_TRUE(User().IsAdult());
  EXPECT_EQ(User().Cash(), 500);
  EXPECT_EQ(User().Gold(), 20);
  EXPECT_EQ(User().TotalStars(), 12);
  EXPECT_TRUE(User().GarageData().IsCarInGarage(Data_Cars::car().escort(), LoanedCars::Exclude));
}

TEST_F(Session, TheDeviceRemembersWhatTheServerOmits) {
  ASSERT_EQ(Start(existingPlayer), ErrorCode::SUCCESS);
  // After the restart, LoadLocalCache is the only source of data until StartWith below, so the
  // next three checks prove that the profile was stored on the device.
  RestartGame();
  User().LoadLocalCache();
  EXPECT_EQ(User().UserID(), 7);
  EXPECT_FLOAT_EQ(User().GarageData().GetCar("g2")->Damage(), .6f);
  EXPECT_EQ(User().InventoryData().GetNumberOfCarCards("civic"), 4);

  // The next session omits all sections.
  ASSERT_EQ(StartWith("{}"), ErrorCode::SUCCESS);
  // An absent section means "unchanged", not "empty": both cars come from the cache. DidSwapUser
  // is false because the device already knew this player, unlike in FillsTheProfile.
  EXPECT_EQ(User().GarageData().GetNumberOfCarsInGarage(LoanedCars::Include), 2);
  EXPECT_FALSE(User().DidSwapUser());
}

TEST_F(Session, AnotherPlayerDoesNotInheritTheProfile) {
  const struct {
    Value::Map profile;
    bool isNew;
  } others[] = {
      {.profile = {{"userID", 8}, {"displayName", "Bob"}}, .isNew = false},
      {.profile = {{"displayName", "Bob"}, {"newUser", 1}}, .isNew = true},
  };
  for (auto& [profile, isNew] : others) {
    SCOPED_TRACE(engine::WriteJson(profile));
    ASSERT_EQ(Start(existingPlayer), ErrorCode::SUCCESS);
    const Row<DSpecialEvent> series = Data_Series::Series().Item(0);
    // Adds progress that the game records itself, an event and a race. Without it, the checks for
    // absent progress below could pass although nothing had been cleared.
    User().ProgressData().AddEventInfo(engine::MakeShared<SpecialEventInfo>(series));
    User().ProgressData().IncrementRaceStats("Race");

    ASSERT_EQ(StartWith(profile), ErrorCode::SUCCESS);
    EXPECT_TRUE(User().IsLoggedIn());
    EXPECT_EQ(User().IsNewUser(), isNew);
    EXPECT_EQ(User().DisplayName(), "Bob");

    EXPECT_FALSE(User().ProgressData().DoesEventDataExist(series));
    EXPECT_EQ(User().ProgressData().FormattedRaceStats(), "{}");
    EXPECT_EQ(User().GarageData().GetNumberOfCarsInGarage(LoanedCars::Include), 0);
    EXPECT_EQ(User().Cash(), 0);
    EXPECT_EQ(User().InventoryData().GetNumberOfCarCards("civic"), 0);
  }
}

TEST_F(Session, TheSameIdOnAnotherServerIsAnotherPlayer) {
  const auto mustSendTutorials = [] {
    Value::Map call;
    User().ProgressData().GetMiscData(call);  // adds all changes that the server doesn't have yet
    return call["data"].Has("tutorial");
  };
  ASSERT_EQ(Start(existingPlayer), ErrorCode::SUCCESS);
  User().TutorialData().SetAllTutorialsAsCompleted();
  EXPECT_TRUE(mustSendTutorials());
  // Once sent, the tutorials count as known to the first server. If that mark outlived the change
  // of server, the last check would fail, and the second server would not get the progress.
  AwaitSuccess([](auto callback) { User().ProgressData().SendMiscDataIfRequired(callback); });

  // The game restarts with another server, which has another player of this id.
  RestartGame();
  Storage::Delete("server_address");  // as if the first server had been the game's own one, used by an earlier version
  ASSERT_EQ(StartWith(R"({"cars": {"g9": {"name": "civic"}}})"), ErrorCode::SUCCESS);
  // One car, not three: the two cars from the first server must not be merged with g9, although
  // both players have the same id. Likewise, the 20 gold must not remain just because this answer
  // doesn't mention gold.
  EXPECT_EQ(User().GarageData().GetNumberOfCarsInGarage(LoanedCars::Include), 1);
  EXPECT_TRUE(User().GarageData().GetCar("g9"));
  EXPECT_EQ(User().Gold(), 0);
  User().TutorialData().SetAllTutorialsAsCompleted();
  EXPECT_TRUE(mustSendTutorials()) << "each server needs its own copy of the progress";
}

TEST_F(Session, AnEmptyAnswerKeepsThePlayer) {
  ASSERT_EQ(Start(existingPlayer), ErrorCode::SUCCESS);
  // This answer has neither a player nor a time, so it counts as unreadable, and the profile in
  // memory stays. An answer with only a time is valid, and clears the player, as
  // APlayerUnknownToTheServerStartsAgain shows.
  EXPECT_EQ(Start("{}"), ErrorCode::PARSE_SERVER_DATA_FAILURE);
  EXPECT_EQ(User().UserID(), 7);
  EXPECT_EQ(User().GarageData().GetNumberOfCarsInGarage(LoanedCars::Include), 2);
}

static void ExpectNoPlayer() {
  const UserData& user = Storage::User();
  EXPECT_FALSE(user.IsLoggedIn());
  EXPECT_EQ(user.UserID(), 0);
  EXPECT_EQ(user.GarageData().GetNumberOfCarsInGarage(LoanedCars::Include), 0);
}

TEST_F(Session, APlayerUnknownToTheServerStartsAgain) {
  ASSERT_EQ(Start(existingPlayer), ErrorCode::SUCCESS);
  ASSERT_EQ(Start(Value::Map{{"time", sessionStart}}), ErrorCode::SUCCESS);
  ExpectNoPlayer();
}

TEST_F(Session, ADeletedPlayerLeavesNothing) {
  ASSERT_EQ(Start(existingPlayer), ErrorCode::SUCCESS);
  // No new session follows, so the profile has to be cleared by the time the callback reports
  // success.
  AwaitSuccess([](auto callback) { User().DeleteAccount(callback); });
  ExpectNoPlayer();
}

// ---- sections of the profile

TEST_F(Session, ReceivesTheTimeOfMaintenance) {
  constexpr int64_t start = sessionStart + 3600;
  ASSERT_EQ(StartWith(Value::Map{{"maintenanceStarts", start}}), ErrorCode::SUCCESS);
  // The server sends seconds of Unix time but the setting holds ticks, hence the conversion.
  EXPECT_EQ(Storage::ServerSettings().TimeMaintenanceStarts, DateTimeHelpers::UnixTimeToTicks(start));
}

// While the first answer is delayed, the game reports the slow start, and reads the tutorial progress for that. The progress in the
// answer must apply nevertheless.
TEST_F(Session, ASlowAnswerDoesNotRevertTutorials) {
  std::promise<void> release;
  // The lambda below keeps its own copy of this future, which a plain std::future wouldn't allow.
  // It blocks in wait() until the test calls set_value, so it has to run on another thread than
  // the test.
  const std::shared_future<void> isReleased(release.get_future());
  server.SetAnswer([isReleased](const GameServerDouble::Request& request) {
    // Other calls are answered at once, so that only the start of the session is slow.
    if (request.call != "sessionInit") return GameServerDouble::Ok(request);
    isReleased.wait();
    const Value texts = Value::Map{{"tutorial", R"({"Training": 99})"}};  // 99: completed
    return GameServerDouble::Ok(
        request, {{"status", "ok"}, {"userID", 7}, {"time", sessionStart}, {"data", texts}}, /*newSession=*/"session-1");
  });
  AwaitSuccess([&](auto callback) {
    User().InitUserAndServer(callback);
    // The order matters: the request has to reach the server, then a second has to pass without an
    // answer, and only then is the answer released. Released earlier, it wouldn't be late, and the
    // test would prove nothing.
    EXPECT_TRUE(world::Await([&] { return !Sent("sessionInit").IsNone(); }));
    world::Play(1);
    release.set_value();
  });
  EXPECT_TRUE(User().TutorialData().IsTutorialCompleted(Tutorial::Training));
}

TEST_F(Session, SectionsOfTheWrongTypeAreIgnored) {
  ASSERT_EQ(Start(existingPlayer), ErrorCode::SUCCESS);
  // Read before the damaged answers, because {"maxCalls": "x"} must leave this limit as it was.
  const int defaultLimit = ServerCallFiltering::MAX_QUERIES.value;
  int stars = 100;  // different in each answer, to see that its valid parts are still read
  for (const char* section : {
           R"("cars": 5)",
           R"("cars": {"g1": 3})",
           R"("cars": {"g1": {"name": 1, "upgrade": "x"}})",
           R"("cars": {"g1": {"name": "civic", "display": [], "upgrade": {}, "bodykitSlots": 1}})",
           R"("items": "all")",
           R"("items": {"c_Gold": "much"})",
           R"("carParts": {"civic": 3})",
           R"("skipDetails": {"next": "soon"})",
           R"("versus": [1])",
           R"("versus": {"Versus_4p": 3})",
           R"("challenges": 2)",
           R"("specialEvents": {"1": {"stringID": 4}})",
           R"("chainEvents": [])",
           R"("times": "now")",
           R"("filtering": [1])",
           R"("filtering": {"maxCalls": "x"})",
           R"("prizes": [1, {"id": 3}])",
           R"("data": {"tutorial": 3})",
           R"("data": {"stats": "[]", "playTime": "x", "settings": "{\"steer\": 3}"})",
           R"("missionsMeta": 1)",
           R"("deprecatedCars": 1)",
           R"("economy": 1)",
           // members that aren't sections
           R"("news": 1, "avatarSource": "x", "age": [], "language": 5, "country": 3, "userSettingsPushNotifications": "x")",
       }) {
    SCOPED_TRACE(section);
    ++stars;
    // The first round sends {"totalStars": 101, "cars": 5}. The rounds build on each other without
    // a fresh existingPlayer, so damage done by one section can also show in later rounds.
    const std::string sections = R"({"totalStars": )" + std::to_string(stars) + ", " + section + "}";
    EXPECT_EQ(StartWith(sections), ErrorCode::SUCCESS);
    EXPECT_EQ(User().TotalStars(), stars);
    EXPECT_EQ(User().DisplayName(), "Ann");
    // Still the gold of the first answer: "c_Gold": "much" has to be skipped, not read as 0.
    EXPECT_EQ(User().Gold(), 20);
    // The car has to outlive even the answers that name g1 with unusable contents. ASSERT ends the
    // test here if it is gone, as the next line dereferences it.
    ASSERT_TRUE(User().GarageData().GetCar("g1"));
    EXPECT_TRUE(User().GarageData().GetCar("g1")->IsDataInitialised());
    EXPECT_EQ(ServerCallFiltering::MAX_QUERIES.value, defaultLimit);
  }
}
