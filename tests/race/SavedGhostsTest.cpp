// Ghosts that are stored on the device or on the server.
#include <filesystem>
#include "core/Timers.h"
#include "engine/storage/Files.h"
#include "game/data/cars/DCar.h"
#include "game/meta/events/OpponentData.h"
#include "game/race/replays/GhostLoader.h"
#include "game/race/replays/GhostReplay.h"
#include "tests/HttpServer.h"
#include "tests/World.h"
#include "tests/race/RecordedDrive.h"

using namespace KovraEngine::Replays;
using engine::Shared;

namespace {
// Loads ghosts, and keeps the result.
struct SavedGhosts : testing::Test {
  engine::Ref<Timers> host = world::Make<Timers>();  // runs the routines

  const GhostLoader::Loaded onLoaded{host.Get(), [this](Shared<DGhost> loaded) { KeepResult(loaded); }};
  bool isAnswered = false;  // whether onLoaded was called. Loaders don't call it if a recording is missing on the device.
  Shared<DGhost> ghost;     // null if loading failed

  void KeepResult(const Shared<DGhost>& loaded) {
    isAnswered = true;
    ghost = loaded;
  }

  void Load(GhostLoader& loader) {
    const auto loading = host->StartRoutine(loader.LoadAsync());
    EXPECT_TRUE(world::Await([&] { return !loading; }));
  }
};
}  // namespace

// ---- on the device

namespace {
struct GhostsOnDevice : SavedGhosts {
  const std::string folder = engine::Files::DataFolder() + "/localGhosts";

  static void Save(const char* id, bool isPersistent = false) {
    const auto drive = engine::MakeShared<Replay>(RecordedDrive(5));
    GhostReplay::EnqueueSaveJob(id, drive, {.storeLocally = true, .persistent = isPersistent});
    GhostReplay::ExecuteSaveJobs();
  }
  std::vector<std::string> FileNames() const {
    std::vector<std::string> names;
    for (const std::string& path : engine::Files::List(folder)) names.push_back(std::filesystem::path(path).filename());
    return names;
  }
  // Recordings are saved on another thread. Returns false if the folder doesn't get to contain exactly these files.
  bool AwaitFiles(const std::vector<std::string>& names) const {
    return world::Await([&] { return FileNames() == names; });
  }
};
}  // namespace

TEST_F(GhostsOnDevice, AreReplacedByTheNextOneUnlessTheyArePersistent) {
  Save("round1");
  Save("chain", /*isPersistent=*/true);
  Save("round2");
  EXPECT_TRUE(AwaitFiles({"[PERSIST]_chain", "round2"})) << testing::PrintToString(FileNames());
}

TEST_F(GhostsOnDevice, CanBeLoaded) {
  Save("chain", /*isPersistent=*/true);
  ASSERT_TRUE(AwaitFiles({"[PERSIST]_chain"}));
  GhostLoader loader;
  EXPECT_TRUE(loader.AddFromDisk("chain", onLoaded, {.persistent = true}));
  Load(loader);
  ASSERT_TRUE(ghost);
  EXPECT_FLOAT_EQ(ghost->lapTime, 2);  // five keyframes at intervals of 0.5 s
}

TEST_F(GhostsOnDevice, AreNotFoundAmongTheOthersIfTheyArePersistent) {
  Save("chain", /*isPersistent=*/true);
  ASSERT_TRUE(AwaitFiles({"[PERSIST]_chain"}));
  GhostLoader loader;
  EXPECT_TRUE(loader.AddFromDisk("chain", onLoaded, {.persistent = false}));
  Load(loader);
  EXPECT_FALSE(isAnswered) << "a ghost was loaded";
}

TEST_F(GhostsOnDevice, AreNotLoadedIfTheyAreDamaged) {
  Save("round");
  ASSERT_TRUE(AwaitFiles({"round"}));
  engine::Files::WriteAllText(folder + "/round", "no recording");
  GhostLoader loader;
  EXPECT_TRUE(loader.AddFromDisk("round", onLoaded));
  Load(loader);
  EXPECT_TRUE(isAnswered);
  EXPECT_FALSE(ghost);
}

TEST_F(GhostsOnDevice, AreNotLoadedWithoutAnId) {
  GhostLoader loader;
  EXPECT_FALSE(loader.AddFromDisk("", onLoaded));
}

// ---- on the server

namespace {
struct GhostsOnServer : SavedGhosts {
  void LoadFrom(const std::string& url) {
    const auto ghostOnServer = engine::MakeShared<DGhost>();
    ghostOnServer->ghostURL = url;
    ghostOnServer->serverReplayID = "r1";
    const auto player = engine::MakeShared<OpponentLeaderboardData>(
        /*userID=*/7, /*name=*/"Kim", /*country=*/"", /*picture=*/"", /*avatarID=*/-1);
    player->SetGhost(ghostOnServer);
    GhostLoader loader;
    isAnswered = false;
    ASSERT_TRUE(loader.AddFromLeaderboard(player, onLoaded));
    Load(loader);
    EXPECT_TRUE(isAnswered);
  }
};
}  // namespace

// Returns the header of a stored ghost, in JSON. otherMembers: begins with a comma
static std::string GhostHeader(const std::string& otherMembers = "") {
  return R"({"userID": "0", "finishTime": "61500", "gridPosn": 1, "carPI": "600", "carName": "civic")" + otherMembers + "}";
}

TEST_F(GhostsOnServer, CanBeLoaded) {
  const std::string recording = RecordedDrive(5).SerializeToBase64();
  const struct {
    const char* path;
    std::string file;
    std::optional<float> lapTime;  // s; unset: the ghost can't be loaded
  } cases[] = {
      {"/recordingBehindHeader", GhostHeader() + "\n\n" + recording, 2},
      {"/recordingInHeader", GhostHeader(R"(, "ghostData": ")" + recording + '"'), 2},
      {"/headerAlone", GhostHeader(), 61.5f},  // the header's finishTime, since there is no recording
      {"/damagedRecording", GhostHeader() + "\n\nno recording", 61.5f},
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
    LoadFrom(server.Address() + path);
    ASSERT_EQ(bool(ghost), lapTime.has_value());
    if (!ghost) continue;
    EXPECT_FLOAT_EQ(ghost->lapTime, *lapTime);
    EXPECT_EQ(ghost->gridPosition, 0);  // the header counts from 1
    EXPECT_EQ(ghost->avatarID, -1);     // that of the player in the leaderboard
    EXPECT_EQ(ghost->DCar()->id, "civic");
  }
}
