#include <filesystem>
#include "engine/net/Ciphers.h"
#include "engine/storage/Files.h"
#include "game/meta/events/OpponentData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/replays/GhostDriver.h"
#include "game/race/replays/GhostLoader.h"
#include "game/race/replays/GhostReplay.h"
#include "game/race/replays/ReplayCodec.h"
#include "game/race/track/TrackManager.h"
#include "tests/HttpServer.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"

using namespace KovraEngine;
using namespace KovraEngine::Replays;
using engine::Shared, engine::Vector3, testing::ElementsAre;

namespace {

// 10 m/s along x, turning slowly.
Replay Drive(int keyframes, float interval = .5f, float degrees = 1) {
  Replay replay;
  for (int i = 0; i < keyframes; ++i)
    replay.AddKeyframe({ReplayKeyframe::Full, float(i) * interval, {float(i) * interval * 10, 0, 0},
        engine::Euler(0, float(i) * degrees, 0), uint8_t(i % 2 ? ReplayKeyframe::Boosting : 0)});
  return replay;
}
std::vector<float> Times(const Replay& replay) {
  std::vector<float> times;
  for (const ReplayKeyframe& k : replay.Keyframes) times.push_back(k.Timestamp);
  return times;
}
struct Track {  // an object that is recorded or moved
  engine::Ref<engine::SceneObject> object = engine::SceneObject::Create("car");
  engine::Ref<engine::Transform> place = object->Transform();
};

}  // namespace

// A header and the number of keyframes, then for each of them: format and type, time, position, angles, flags. The second one is
// stored as the difference from the first.
TEST(Replay, HasAFixedBinaryFormat) {
  Replay replay;
  replay.SetLapTime(1);
  replay.SetLevelID(7);
  for (float t : {0.f, .5f, 1.f}) replay.AddKeyframe({ReplayKeyframe::Full, t, {t * 2, 0, 0}});
  EXPECT_EQ(engine::ToHex(replay.Serialize()),
      "020000803f0700000003000000414141"
      "03000000"
      "0100"
      "00000000"
      "000000000000000000000000"
      "000000000000000000000000"
      "00"
      "0001"
      "0038"
      "003c00000000"
      "000000000000"
      "00"
      "0100"
      "0000803f"
      "000000400000000000000000"
      "000000000000000000000000"
      "00");
}

TEST(Replay, SurvivesSerialisation) {
  for (const float degrees : {1.f, -.6f}) {
    const Replay replay = Drive(45, 1.f / 12, degrees);
    // header, a complete keyframe at either end, differences, and two complete keyframes that correct rounding errors
    EXPECT_EQ(replay.Serialize().size(), 20u + 2 * 31 + 43 * 17 + 2 * 31);
    Replay back;
    back.Deserialize(replay.SerializeToBase64());
    ASSERT_EQ(back.Keyframes.size(), 45u);
    for (size_t i = 0; i < 45; ++i) {
      const ReplayKeyframe &was = replay.Keyframes[i], &is = back.Keyframes[i];
      EXPECT_NEAR(is.Timestamp, was.Timestamp, .002f);
      EXPECT_LT(engine::Distance(is.Position, was.Position), .02f);
      EXPECT_LT(engine::Angle(is.Rotation, was.Rotation), .1f) << i;
      EXPECT_EQ(is.Flags, was.Flags);
      EXPECT_EQ(is.Type, ReplayKeyframe::Full);
    }
    EXPECT_NEAR(back.MaxKeyframeDeltaTime, 1.f / 12, .002f);
  }
}

TEST(Replay, ReadsOlderVersions) {
  Replay drive = Drive(45);
  drive.SetLevelPresetID("A_B_C");
  const auto bytes = ReplayCodec::Serialize(drive, 1);  // version 1 stores three letters of the preset
  EXPECT_EQ(engine::ToHex({bytes.begin(), bytes.begin() + 16}), "010000000000000000415f422d000000");
  Replay first;
  first.Deserialize(bytes);
  EXPECT_EQ(first.Keyframes.size(), 45u);
  EXPECT_EQ(first.LevelPresetID(), "A_B");
  drive.SetLevelPresetID("A");
  EXPECT_THROW(ReplayCodec::Serialize(drive, 1), std::out_of_range);
  EXPECT_THROW(ReplayCodec::Serialize(drive, 0), std::logic_error);

  std::vector<uint8_t> oldest(16 + 30);
  oldest[16 + 15 + 1] = 0x3C;  // second keyframe at 1 s
  oldest[16 + 9] = 0x7E;       // an angle that is not a number
  Replay zero;
  zero.Deserialize(oldest);
  EXPECT_THAT(Times(zero), ElementsAre(0, 1));
  oldest.push_back(0);
  EXPECT_THROW(zero.Deserialize(oldest), std::out_of_range);
  EXPECT_EQ(zero.Keyframes.size(), 2u);  // invalid data changes nothing
}

TEST(Replay, RejectsDamagedData) {
  Replay tried;
  EXPECT_TRUE(Replay::TryDeserialize(tried, Drive(3).SerializeToBase64(), true));
  EXPECT_FALSE(Replay::TryDeserialize(tried, "BwAA", false));
  EXPECT_EQ(tried.Keyframes.size(), 3u);
  const auto validData = Drive(3).Serialize();
  const auto refuses = [&](size_t offset, std::vector<uint8_t> by) {
    auto bytes = validData;
    std::ranges::copy(by, bytes.begin() + offset);
    Replay replay;
    EXPECT_ANY_THROW(replay.Deserialize(bytes)) << offset;
  };
  refuses(0, {7});                                   // unknown version
  refuses(9, {255, 255, 255, 127});                  // name with a length of 2 GB
  refuses(16, {255, 255, 255, 127});                 // two billion keyframes
  refuses(20, {5});                                  // unknown keyframe format
  refuses(26, {0, 0, 128, 127});                     // infinitely far away
  refuses(26, {202, 242, 73, 113});                  // 10^30 m
  refuses(validData.size() - 29, {0, 36, 116, 75});  // duration of 16 million s
  refuses(validData.size() - 29, {0, 0, 128, 191});  // negative duration
}

TEST(Replay, ErasesTheLastSeconds) {
  struct {
    float seconds;
    int erased;
  } cases[] = {{.25f, 1}, {.5f, 2}, {1, 3}, {5, 0}};
  for (auto& c : cases) {
    Replay replay = Drive(5);
    EXPECT_EQ(replay.EraseLastSeconds(c.seconds), c.erased) << c.seconds;
    EXPECT_EQ(replay.Keyframes.size(), size_t(5 - c.erased));
  }
}

TEST(ReplaySystem, RecordsInEqualSteps) {
  Track track;
  ReplaySystem recorder;
  EXPECT_THROW(recorder.TryRecordKeyframe(0, nullptr, false), std::logic_error);
  recorder.StartRecording(track.place);
  recorder.TryRecordKeyframe(0, nullptr, false);
  track.place->SetLocalPosition({3.6f, 0, 0});
  recorder.TryRecordKeyframe(.3f, nullptr, false);
  recorder.TryRecordKeyframe(.31f, nullptr, false);
  using testing::FloatNear;
  EXPECT_THAT(Times(*recorder.Replay()),
      ElementsAre(0, FloatNear(1 / 12.f, 1e-5f), FloatNear(2 / 12.f, 1e-5f), FloatNear(3 / 12.f, 1e-5f)));
  EXPECT_NEAR(recorder.Replay()->Keyframes[1].Position.x, 1, 1e-4f);
  recorder.TryRecordKeyframe(.32f, nullptr, true);  // forced, as for a landing
  EXPECT_EQ(recorder.Replay()->Keyframes.size(), 5u);

  recorder.EraseLastSeconds(.2f);
  EXPECT_NEAR(recorder.CurrentTimestamp(), .12f, 1e-5f);
  recorder.TryRecordKeyframe(.15f, nullptr, false);
  EXPECT_TRUE(std::ranges::is_sorted(Times(*recorder.Replay())));
}

TEST(ReplaySystem, EasesTheCarToTheRecordedLine) {
  Track track;
  track.place->SetLocalPosition({0, 0, 20});
  ReplaySystem player;
  player.StartPlayback(engine::MakeShared<Replay>(Drive(41)), track.place, 0);
  EXPECT_FLOAT_EQ(track.place->LocalPosition().z, 20);
  player.Playback(2.25f);
  EXPECT_NEAR(track.place->LocalPosition().x, 22.5f, 1e-3f);
  EXPECT_LT(track.place->LocalPosition().z, 20);
  player.Playback(10);
  EXPECT_FLOAT_EQ(track.place->LocalPosition().z, 0);
  EXPECT_NEAR(player.GetPlaybackAverageVelocity().x, 10, 1e-3f);
  player.Playback(3.25f);  // backwards in time
  EXPECT_NEAR(track.place->LocalPosition().x, 32.5f, 1e-3f);
  EXPECT_TRUE(player.IsPlaybackAlmostComplete(17));
  EXPECT_FALSE(player.IsComplete());
}

TEST(GhostDriver, SwitchesToTheAIWhereTheRecordingEnds) {
  for (bool crashed : {false, true}) {
    engine::Reset();
    RaceBench bench;
    bench.AddRoad(600);
    bench.AddPlayer("civic", middling, {20, 1, 0});
    Replay drive = Drive(21);
    if (crashed) drive.Keyframes.back().Flags = ReplayKeyframe::Crashed;
    auto ghost = engine::MakeShared<DGhost>(7, "Kim", Vehicles::VehicleDescriptor("Car=civic"), 600);
    ghost->SetReplay(engine::MakeShared<Replay>(drive));
    auto car = bench.race->CarManager()->CreateGhostDriver(bench.race->aiCar, ghost, {0, 0, 0}, 1, true);
    auto driver = car->GhostDriver();
    ASSERT_TRUE(car->IsReplayMode());
    EXPECT_TRUE(car->Handling()->carRB->IsKinematic());
    driver->SetReplayTime(8);  // with a head start of 1 s
    EXPECT_NEAR(car->object->Transform()->Position().x, 90, .1f);
    driver->SetReplayTime(9);
    EXPECT_EQ(car->IsReplayMode(), crashed);
    if (!crashed) {
      EXPECT_NEAR(car->Handling()->carRB->Velocity().x, 10, .1f);
    }
  }
}

// An endless road may have changed since the recording.
TEST(GhostDriver, SwitchesToTheAIInFrontOfAWall) {
  RaceBench bench;
  bench.AddRoad(600);
  bench.AddPlayer("civic", middling, {20, 1, 0});
  bench.level->trackManager = engine::SceneObject::Create("track", bench.level->object)->Add<TrackManager>();
  bench.AddBox(Layers::EngineWall, {50, 1, 0}, {1, 4, 30});
  auto ghost = engine::MakeShared<DGhost>(7, "Kim", Vehicles::VehicleDescriptor("Car=civic"), 600);
  ghost->SetReplay(engine::MakeShared<Replay>(Drive(21)));
  const auto car = bench.race->CarManager()->CreateGhostDriver(bench.race->aiCar, ghost, {0, 0, 0}, 0, true);
  for (const auto& [time, place, isRecorded] : {std::tuple(4.f, 40.f, true), {4.8f, 48, true}, {5.3f, 48, false}}) {
    car->GhostDriver()->SetReplayTime(time);
    EXPECT_EQ(car->IsReplayMode(), isRecorded) << time;
    EXPECT_NEAR(car->object->Transform()->Position().x, place, .1f) << time;
  }
}

// The server can assign another player's replay to a leader of a challenge. It ends where that run ended.
TEST(GhostDriver, CrashesWhereAnAssignedReplayCrashed) {
  RaceBench bench;
  bench.AddRoad(600);
  bench.AddPlayer("civic", middling, {20, 1, 0});
  Storage::User().ProgressData().eGameMode = eGameMode::Challenge;
  Replay drive = Drive(21);
  drive.Keyframes.back().Flags = ReplayKeyframe::Crashed;
  auto ghost = engine::MakeShared<DGhost>(7, "Kim", Vehicles::VehicleDescriptor("Car=civic"), 600);
  ghost->SetReplay(engine::MakeShared<Replay>(drive));
  ghost->distance = 9000;  // m; the leader's own result
  const auto cars = bench.race->CarManager();
  const auto car = cars->CreateGhostDriver(bench.race->aiCar, ghost, {0, 0, 0}, 0, true);
  for (const auto& [time, isWrecked] : {std::pair(5.f, false), {9.95f, true}}) {
    bench.race->OverrideTimeElapsed(time);
    cars->UpdateGhosts();
    EXPECT_EQ(car->DidCrash, isWrecked) << time;
  }
}

TEST(GhostDriver, IsRankedByItsRecordedTime) {
  RaceBench bench;
  bench.AddPlayer("civic", middling, {20, 1, 0});
  const auto cars = bench.race->CarManager();
  for (const float time : {70.f, 50.f, 60.f}) {
    auto ghost = engine::MakeShared<DGhost>(7, "Kim", Vehicles::VehicleDescriptor("Car=civic"), 600);
    ghost->SetReplay(engine::MakeShared<Replay>(Drive(21)));
    ghost->lapTime = time;
    cars->CreateGhostDriver(bench.race->aiCar, ghost, {0, 0, 0}, 0, true);
  }
  cars->RefreshAllCarsList();
  bench.race->OverrideTimeElapsed(100);
  std::vector<float> times;
  for (const auto& car : cars->GetCarsFinishingList()) times.push_back(car->FinishedLaptime());
  EXPECT_THAT(times, ElementsAre(50, 60, 70));
}

namespace {
struct SavedGhosts : testing::Test {
  engine::Ref<Timers> host = world::Make<Timers>();
  std::string folder = engine::Files::DataFolder() + "/localGhosts";
  std::vector<std::string> Names() const {
    std::vector<std::string> names;
    for (auto& path : engine::Files::List(folder)) names.push_back(std::filesystem::path(path).filename());
    return names;
  }
  void Save(const char* id, bool persistent) {
    GhostReplay::EnqueueSaveJob(id, engine::MakeShared<Replay>(Drive(5)), {.storeLocally = true, .persistent = persistent});
    GhostReplay::ExecuteSaveJobs();
  }
  Shared<DGhost> ghost;
  bool called = false;
  GhostLoader::Loaded take{host.Get(), [this](Shared<DGhost> read) {
                             called = true;
                             ghost = read;
                           }};
  void Load(GhostLoader& loader) {
    auto loading = host->StartRoutine(loader.LoadAsync());
    EXPECT_TRUE(world::Await([&] { return !loading; }));
  }
};
}  // namespace

TEST_F(SavedGhosts, AreLoadedFromTheDevice) {
  Save("round1", false);
  Save("chain", true);
  Save("round2", false);
  EXPECT_TRUE(world::Await([&] { return Names() == std::vector<std::string>{"[PERSIST]_chain", "round2"}; }));
  GhostLoader loader;
  EXPECT_FALSE(loader.AddFromDisk("", take));
  EXPECT_TRUE(loader.AddFromDisk("chain", take));  // it was saved as persistent
  Load(loader);
  EXPECT_FALSE(called);
  EXPECT_TRUE(loader.AddFromDisk("chain", take, {.persistent = true}));
  Load(loader);
  ASSERT_TRUE(ghost);
  EXPECT_FLOAT_EQ(ghost->lapTime, 2);
  engine::Files::WriteAllText(folder + "/round2", "no recording");
  loader.AddFromDisk("round2", take);
  Load(loader);
  EXPECT_FALSE(ghost);
}

TEST_F(SavedGhosts, AreLoadedFromTheServer) {
  const std::string header = R"({"userID": "0", "finishTime": "61500", "gridPosn": 1, "carPI": "600", "carName": "civic")";
  HttpServer server;
  server.Get("/whole", [&](const httplib::Request&, httplib::Response& answer) {
    answer.set_content(header + "}\n\n" + Drive(5).SerializeToBase64(), "text/plain");
  });
  server.Get("/bare", [&](const httplib::Request&, httplib::Response& answer) { answer.set_content(header + "}", "text/plain"); });
  server.Get("/inside", [&](const httplib::Request&, httplib::Response& answer) {
    answer.set_content(header + R"(, "ghostData": ")" + Drive(5).SerializeToBase64() + "\"}", "text/plain");
  });
  server.Get("/broken",
      [&](const httplib::Request&, httplib::Response& answer) { answer.set_content(R"({"userID": "me"})", "text/plain"); });
  server.Start();

  struct {
    const char* path;
    bool isThere;
    float lapTime;
  } cases[] = {{"/whole", true, 2}, {"/inside", true, 2}, {"/bare", true, 61.5f}, {"/broken", false, 0}, {"/none", false, 0}};
  for (auto& c : cases) {
    auto player = engine::MakeShared<OpponentLeaderboardData>(7, "Kim", "", "", -1);
    auto known = engine::MakeShared<DGhost>();
    known->ghostURL = server.Address() + c.path;
    known->serverReplayID = "r1";
    player->SetGhost(known);
    GhostLoader loader;
    called = false;
    ASSERT_TRUE(loader.AddFromLeaderboard(player, take));
    Load(loader);
    EXPECT_TRUE(called) << c.path;
    ASSERT_EQ(bool(ghost), c.isThere) << c.path;
    if (!ghost) continue;
    EXPECT_FLOAT_EQ(ghost->lapTime, c.lapTime) << c.path;
    EXPECT_EQ(ghost->gridPosition, 0);
    EXPECT_EQ(ghost->avatarID, -1);
    EXPECT_EQ(ghost->DCar()->id, "civic");
  }
}
