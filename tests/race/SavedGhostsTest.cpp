// Ghosts that are stored on the device or on the server.
#include <filesystem>
#include "engine/storage/Files.h"
#include "game/meta/events/OpponentData.h"
#include "game/race/replays/GhostLoader.h"
#include "game/race/replays/GhostReplay.h"
#include "tests/HttpServer.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"
#include "tests/race/RecordedDrive.h"

using namespace KovraEngine::Replays;
using engine::Shared;

namespace {
struct SavedGhosts : testing::Test {
  engine::Ref<Timers> host = world::Make<Timers>();  // runs the routines
  const std::string folder = engine::Files::DataFolder() + "/localGhosts";
  Shared<DGhost> ghost;  // the last one that was loaded; null if loading failed
  bool isAnswered = false;
  const GhostLoader::Loaded onLoaded{host.Get(), [this](Shared<DGhost> loaded) { Answer(loaded); }};

  void Answer(Shared<DGhost> loaded) {
    isAnswered = true;
    ghost = loaded;
  }
  static Shared<OpponentLeaderboardData> SomePlayer() {
    return engine::MakeShared<OpponentLeaderboardData>(
        /*userID=*/7, /*name=*/"Kim", /*country=*/"", /*picture=*/"", /*avatarID=*/-1);
  }
  static void Save(const char* id, const ReplaySaveOptions& options) {
    GhostReplay::EnqueueSaveJob(id, engine::MakeShared<Replay>(RecordedDrive(5)), options);
    GhostReplay::ExecuteSaveJobs();
  }
  std::vector<std::string> FileNames() const {
    std::vector<std::string> names;
    for (auto& path : engine::Files::List(folder)) names.push_back(std::filesystem::path(path).filename());
    return names;
  }
  bool AwaitFiles(const std::vector<std::string>& names) const {
    return world::Await([&] { return FileNames() == names; });
  }
  void Load(GhostLoader& loader) {
    const auto loading = host->StartRoutine(loader.LoadAsync());
    EXPECT_TRUE(world::Await([&] { return !loading; }));
  }
  void LoadFromServer(const std::string& url) {
    const auto ghostOnServer = engine::MakeShared<DGhost>();
    ghostOnServer->ghostURL = url;
    ghostOnServer->serverReplayID = "r1";
    const auto player = SomePlayer();
    player->SetGhost(ghostOnServer);
    GhostLoader loader;
    isAnswered = false;
    ASSERT_TRUE(loader.AddFromLeaderboard(player, onLoaded));
    Load(loader);
    EXPECT_TRUE(isAnswered);
  }
};
}  // namespace

TEST_F(SavedGhosts, OnlyTheLastOneStaysUnlessItIsPersistent) {
  Save("round1", {.storeLocally = true});
  Save("chain", {.storeLocally = true, .persistent = true});
  Save("round2", {.storeLocally = true});
  EXPECT_TRUE(AwaitFiles({"[PERSIST]_chain", "round2"})) << testing::PrintToString(FileNames());
}

TEST_F(SavedGhosts, AreLoadedFromTheDevice) {
  GhostLoader loader;
  Save("chain", {.storeLocally = true, .persistent = true});
  ASSERT_TRUE(AwaitFiles({"[PERSIST]_chain"}));
  EXPECT_TRUE(loader.AddFromDisk("chain", onLoaded, {.persistent = true}));
  Load(loader);
  ASSERT_TRUE(ghost);
  EXPECT_FLOAT_EQ(ghost->lapTime, 2);  // five keyframes at intervals of 0.5 s
}

TEST_F(SavedGhosts, PersistentOnesAreSeparateFromTheOthers) {
  GhostLoader loader;
  Save("chain", {.storeLocally = true, .persistent = true});
  ASSERT_TRUE(AwaitFiles({"[PERSIST]_chain"}));
  EXPECT_TRUE(loader.AddFromDisk("chain", onLoaded));  // without {.persistent = true}, the loader looks for a file without prefix
  Load(loader);
  EXPECT_FALSE(isAnswered) << "a ghost was loaded";
}

TEST_F(SavedGhosts, DamagedOrUnnamedOnesAreNotLoaded) {
  GhostLoader loader;
  EXPECT_FALSE(loader.AddFromDisk("", onLoaded));
  Save("round", {.storeLocally = true});
  ASSERT_TRUE(AwaitFiles({"round"}));
  engine::Files::WriteAllText(folder + "/round", "no recording");
  EXPECT_TRUE(loader.AddFromDisk("round", onLoaded));
  Load(loader);
  EXPECT_TRUE(isAnswered);  // unlike for a missing file
  EXPECT_FALSE(ghost);
}

// The server stores a header in JSON. The recording follows the header, or is part of it.
TEST_F(SavedGhosts, AreLoadedFromTheServer) {
  // Without its closing brace, so that each case can add a member
  const std::string header = R"({"userID": "0", "finishTime": "61500", "gridPosn": 1, "carPI": "600", "carName": "civic")";
  const std::string recording = RecordedDrive(5).SerializeToBase64();
  const struct {
    const char* path;
    std::string file;
    std::optional<float> lapTime;  // s; unset: the ghost can't be loaded
  } cases[] = {
      {"/recordingBehindHeader", header + "}\n\n" + recording, 2},
      {"/recordingInHeader", header + R"(, "ghostData": ")" + recording + "\"}", 2},
      {"/headerAlone", header + "}", 61.5f},  // the header's finishTime, since there is no recording
      {"/wrongUser", R"({"userID": "me"})", {}},
      {"/missing", "", {}},
  };
  HttpServer server;
  for (const auto& c : cases)
    if (!c.file.empty())
      server.Get(c.path, [&](const httplib::Request&, httplib::Response& answer) { answer.set_content(c.file, "text/plain"); });
  server.Start();

  for (const auto& [path, file, lapTime] : cases) {
    SCOPED_TRACE(path);
    LoadFromServer(server.Address() + path);
    ASSERT_EQ(bool(ghost), lapTime.has_value());
    if (!ghost) continue;
    EXPECT_FLOAT_EQ(ghost->lapTime, *lapTime);
    EXPECT_EQ(ghost->gridPosition, 0);  // the header counts from 1
    EXPECT_EQ(ghost->avatarID, -1);
    EXPECT_EQ(ghost->DCar()->id, "civic");
  }
}
