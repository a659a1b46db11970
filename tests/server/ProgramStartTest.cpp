#include <chrono>
#include <csignal>
#include <cstdlib>
#include <map>
#include <random>
#include <thread>
#include "tests/server/EarlierPlayers.h"
#include "tests/server/ServerProgram.h"

// The first start of the server's program with the players of earlier versions, who were stored in a file server.json.
namespace {

using engine::Files, engine::Value;
using std::chrono::milliseconds;

// What the server finds in its folder when it starts.
struct InitialState {
  const char* description;
  std::map<std::string, std::string> files;  // contents by name
  bool isOutdated = false;                   // the latest changes are lost, so the games have to reload everything
};

void FillFolder(const std::string& folder, const InitialState& state) {
  Files::Delete(folder);
  Files::MakeFolder(folder);
  for (auto& [name, contents] : state.files) Files::WriteAllText(folder + "/" + name, contents);
}

milliseconds MeasureStart(const std::string& folder) {
  using Clock = std::chrono::steady_clock;
  ServerProgram server(folder);
  const auto begin = Clock::now();
  server.Start();
  return std::chrono::duration_cast<milliseconds>(Clock::now() - begin);
}

// Checks some players: each has as much cash as their number, and an answered call.
void CheckPlayers(const EarlierPlayers& earlier, int playerCount, ServerProgram& server, bool isOutdated) {
  for (const int number : {1, playerCount / 2, playerCount}) {
    Device device = EarlierPlayers::DeviceOf(number, server.PortSource());
    EXPECT_EQ(earlier.RepeatAnsweredCall(device, number), number) << "the call was carried out twice";
    EXPECT_EQ(device.AmountOf("c_Cash"), number);
    // The device reports that it has its cases, so the server only sends them if the game has to reload everything.
    EXPECT_EQ(device.Call("sessionInit", Value::Map{{"hideCases", 1}}).Has("cases"), isOutdated);
  }
}

void KillDuringTheStart(int playerCount, int kills) {
  const std::string folder = Files::DataFolder() + "/server";
  const EarlierPlayers earlier(playerCount);
  const std::string earlierText = earlier.Text();
  const InitialState earlierVersion{.description = "the file of an earlier version", .files = {{"server.json", earlierText}}};

  // The first start isn't disturbed. It shows how long the import takes, and leaves a database.
  FillFolder(folder, earlierVersion);
  const milliseconds startDuration = MeasureStart(folder);
  const std::string database = Files::ReadAllText(folder + "/server.db");
  ASSERT_FALSE(database.empty());

  const auto firstHalf = [](const std::string& text) { return text.substr(0, text.size() / 2); };
  const InitialState states[] = {
      earlierVersion,
      {.description = "half of this file, and its previous version",
          .files = {{"server.json", firstHalf(earlierText)}, {"server.json.last", earlierText}},
          .isOutdated = true},
      {.description = "half a database, and its backup",
          .files = {{"server.db", firstHalf(database)}, {"server.db.last", database}},
          .isOutdated = true},
  };
  std::minstd_rand random(7);
  for (int i = 0; i < kills && !testing::Test::HasFailure(); ++i) {
    const InitialState& state = states[size_t(i) % std::size(states)];
    SCOPED_TRACE(state.description);
    FillFolder(folder, state);
    ServerProgram server(folder);
    server.Launch();
    const milliseconds latestKill = startDuration + milliseconds(20);  // some servers are killed shortly after their start
    std::this_thread::sleep_for(milliseconds(int64_t(random()) % latestKill.count()));
    server.End(SIGKILL);
    server.Start();
    CheckPlayers(earlier, playerCount, server, state.isOutdated);
  }
}
TEST(Survives, BeingKilledAtItsStart) { KillDuringTheStart(/*playerCount=*/100, /*kills=*/3); }
TEST(Survives, DISABLED_BeingKilledAtItsStartHundredsOfTimes) { KillDuringTheStart(/*playerCount=*/300, /*kills=*/200); }

// Earlier versions stored the players of this program in the game's folder. The program copies them to its own folder at its first
// start, and leaves the originals there.
TEST(Survives, MovingFromTheGamesFolder) {
  const std::string gameFolder = Files::DataFolder() + "/game";
  ServerProgram server(gameFolder, ServerProgram::FolderFrom::Default);
  Files::WriteAllText(gameFolder + "/server.json", EarlierPlayers(2).Text());
  setenv("VEXA_ROAD_DATA", gameFolder.c_str(), true);
  server.Start();
  unsetenv("VEXA_ROAD_DATA");
  EXPECT_EQ(EarlierPlayers::DeviceOf(2, server.PortSource()).AmountOf("c_Cash"), 2);
  EXPECT_TRUE(Files::Exists(gameFolder + "/server.db"));
  EXPECT_TRUE(Files::Exists(gameFolder + "/server/server.db"));
}

}  // namespace
