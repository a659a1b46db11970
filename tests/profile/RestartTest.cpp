// The game stores some of the server's data locally, and the server omits it at the next start. So whatever the player does, the
// profile has to look the same after a restart, and on the player's other devices.
#include <ctime>
#include "engine/storage/Files.h"
#include "engine/storage/Settings.h"
#include "game/data/sheets/cars/car.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ServerSettings.h"
#include "server/GameServer.h"
#include "tests/ServerAnswers.h"
#include "tests/profile/PlayerSteps.h"
#include "tests/profile/VisibleProfile.h"
#include "tests/server/EventsTest.h"

struct Restart : testing::Test {
  static constexpr int64_t hour = 3600;  // s
  static constexpr int64_t day = 24 * hour;

  world::CapturedLog logged;
  server::GameServer server;
  const std::vector<PlayerStep> steps = PlayerSteps(/*startNextDay=*/[this] {
    server.PassTime(day + hour);
    StartGame();
  });

  Restart() {
    server.TrustPlayers();
    server.Start(/*port=*/0, engine::Files::DataFolder() + "/server");
    const int64_t now = std::time(nullptr);
    server.PassTime(NextStart(EventsTest::allEventsPeriod, now) + hour - now);  // an hour after a series and a chain event begin

    StartGame();
    AwaitSuccess([](auto callback) { Storage::User().LoginGuest(callback, {.age = 30, .didConsentToGDPR = true}); });
    AwaitSuccess([](auto callback) { Storage::User().GarageData().AddCar(Data_Cars::car().civic(), callback); });
    server.PassTime(hour);  // otherwise, the first gift would become due between two steps
    StartGame();
  }
  // Starts the game, for the first time or again.
  void StartGame() {
    engine::Reset();
    Storage::ServerSettings().SetServerURL(server.Address());
    AwaitSuccess([](auto callback) { Storage::User().InitUserAndServer(callback); });
    if (Storage::User().IsLoggedIn())
      AwaitSuccess([](auto callback) { Storage::User().ProgressData().RefreshLiveEvents(callback); });
  }
  void DoAllSteps() const {
    for (const PlayerStep& step : steps) step.run();
  }
  static void ExpectEqual(const std::set<std::string>& before, const std::set<std::string>& after) {
    std::vector<std::string> lost, added;
    std::ranges::set_difference(before, after, std::back_inserter(lost));
    std::ranges::set_difference(after, before, std::back_inserter(added));
    EXPECT_THAT(lost, testing::IsEmpty());
    EXPECT_THAT(added, testing::IsEmpty());
  }
};

// Restarts after each step, since a later step can hide what an earlier one has lost.
TEST_F(Restart, ChangesNothingThatThePlayerSees) {
  for (const PlayerStep& step : steps) {
    SCOPED_TRACE(step.description);
    step.run();
    const std::set<std::string> before = ListVisibleProfile();
    StartGame();
    ExpectEqual(before, ListVisibleProfile());
  }
}

TEST_F(Restart, OnADeviceWithAnOldCacheShowsTheSame) {
  engine::Settings::Save();
  const std::string settings = engine::Files::DataFolder() + "/settings.json";
  const std::string oldSettings = engine::Files::ReadAllText(settings);

  DoAllSteps();
  const std::set<std::string> before = ListVisibleProfile(DeviceValues::Omit);

  engine::Reset();
  engine::Files::WriteAllText(settings, oldSettings);
  StartGame();
  ExpectEqual(before, ListVisibleProfile(DeviceValues::Omit));
}

TEST_F(Restart, OnANewDeviceShowsTheSame) {
  DoAllSteps();
  const std::set<std::string> before = ListVisibleProfile(DeviceValues::Omit);

  const std::string device = Storage::ServerSettings().DeviceID();
  Storage::DeleteAll();
  Storage::Set("deviceID", device);  // stands for a login: the server recognises the player by this id
  StartGame();
  ExpectEqual(before, ListVisibleProfile(DeviceValues::Omit));
}
