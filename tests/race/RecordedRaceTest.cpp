// Recording a drive, and racing against the recording.
#include "content/tracks/PieceModel.h"
#include "game/race/replays/ReplaySystem.h"
#include "game/race/track/AISteeringNode.h"
#include "tests/race/TrackPlace.h"
#include "tests/race/WholeRace.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

static Replays::Replay& CurrentRecording(const WholeRace& session) {
  return *session.race->CarManager()->PlayerRecorder()->Replay();
}

// Ghosts move in a straight line from one keyframe to the next. Without a keyframe at the landing they would cut the corner.
TEST(RecordedRace, HasAKeyframeAtEachLanding) {
  WholeRace session({.rivals = 0});
  session.Start();
  DriftHandling& handling = *session.Player().Handling();
  const auto isOnGround = [&] { return handling.IsTouchingGround(); };
  const auto isInAir = [&] { return !handling.IsTouchingGround(); };
  for (int leap = 0; leap < 3; ++leap) {
    world::Frames(120, 1 / 60.);
    ASSERT_TRUE(session.PlayUntil(isOnGround, 5));
    constexpr float upwardSpeed = 4;  // m/s
    handling.AddVelocity({0, upwardSpeed - handling.velocity().y, 0});
    ASSERT_TRUE(session.PlayUntil(isInAir, 5));
    ASSERT_TRUE(session.PlayUntil(isOnGround, 5));
    EXPECT_FLOAT_EQ(CurrentRecording(session).Duration(), session.race->TimeElapsed());
  }
}

TEST(RecordedRace, ContainsBoosts) {
  WholeRace session({.rivals = 0});
  session.Start();
  DriftHandling& handling = *session.Player().Handling();
  const auto isBoostRecorded = [&] {
    handling.RefillBoost(1);
    if (!handling.IsBoosting()) handling.TriggerBoost();  // a hit may have ended the boost
    return CurrentRecording(session).Keyframes.back().IsBoosting();
  };
  EXPECT_TRUE(session.PlayUntil(isBoostRecorded, 1));
}

// Creates a rival whose car follows this recording.
static Shared<DGhost> MakeRival(const Shared<Replays::Replay>& recording) {
  const auto rival = MakeShared<DGhost>(/*userID=*/7, /*userName=*/"Kim", Vehicles::VehicleDescriptor("Car=gtx"), /*pi=*/1000);
  rival->SetReplay(recording);
  return rival;
}

namespace {
// A race on one level that is driven twice: to record a drive, and against the recording.
struct RaceAgainstRecording {
  const char* level;
  std::string replay;  // the recorded drive in its stored form
  float lapTime = 0;   // s of the recorded drive

  void Record() {
    WholeRace session({.rivals = 0});
    session.rules.level = level;
    session.Start();
    ASSERT_TRUE(session.PlayUntil(wonLevel));
    replay = CurrentRecording(session).SerializeToBase64();
    lapTime = session.Player().Laptime();
  }
  void ExpectGhostOnTheRoad() const {
    const auto recording = MakeShared<Replays::Replay>();
    recording->Deserialize(replay);
    WholeRace session({.rivals = 0});
    session.rules.level = level;
    session.Start({MakeRival(recording)}, /*playerPI=*/300);  // slow, so that the player doesn't finish before the ghost
    const Ref<DriftCar> car = session.race->CarManager()->GetRivalCarNonAlloc(0);
    ASSERT_TRUE(car);
    ASSERT_TRUE(car->IsReplayMode());
    float maxHeight = 0;  // m above the road
    float minHeight = 0;
    while (car->IsReplayMode() && session.race->TimeElapsed() < lapTime - .5f) {
      world::Frames(1, 1 / 60.);
      // The player could overtake a ghost that a wall has slowed down, but the race must not end before the ghost finishes.
      if (session.Player().TrackProgressVal() > car->TrackProgressVal()) session.Player().Handling()->SetVelocity(Vector3Zero);
      float ground = 0;
      const Vector3 position = PositionOf(*car);
      ASSERT_TRUE(session.race->Level()->TryGetGroundHeightAt(position, ground, {.heightOffset = 30}))
          << "beside the road after " << session.race->TimeElapsed() << " s";
      const float height = position.y - ground;
      maxHeight = std::max(maxHeight, height);
      minHeight = std::min(minHeight, height);
    }
    EXPECT_NEAR(session.race->TimeElapsed(), lapTime, 1);
    EXPECT_GT(minHeight, -.5f);
    EXPECT_LT(maxHeight, 15);
  }
};
}  // namespace

// Replays can also be driven on another day, since the same level and track seed always give the same road.
TEST(RecordedRace, IsReplayedOnTheRoadToTheFinish) {
  for (const char* level : {"track_LA_RVR_QRY_redRiver", "track_SI_BNK_siloDropDropDrop", "track_LA_DTN_jumpCity"}) {
    SCOPED_TRACE(level);
    RaceAgainstRecording race{level};
    Reset();
    race.Record();
    if (HasFatalFailure()) return;
    Reset();
    race.ExpectGhostOnTheRoad();
  }
}

// Returns the positions of the road's nodes.
static std::vector<Vector3> FindRoad() {
  WholeRace session({.rivals = 0});
  session.Load();
  std::vector<Vector3> road;
  for (auto node = session.race->Level()->FirstPiece()->firstAINode(); node; node = node->nextNode)
    road.push_back(node->Position());
  return road;
}

// If the road has changed since the recording, the ghost would drive beside it. Then the AI drives this rival instead.
TEST(RecordedRace, IsReplacedByTheAIIfItLeavesTheRoad) {
  const std::vector<Vector3> road = FindRoad();
  const auto recordDrive = [&](float offsetInSecondHalf) {  // m to the right
    const auto recording = MakeShared<Replays::Replay>();
    for (size_t i = 0; i < road.size(); ++i) {
      const bool isSecondHalf = i >= road.size() / 2;
      const Vector3 offset(isSecondHalf ? offsetInSecondHalf : 0, 0, 0);
      recording->AddKeyframe({Replays::ReplayKeyframe::Full, /*time=*/float(i) * .5f, road[i] + offset});
    }
    return recording;
  };
  Reset();
  WholeRace session({.rivals = 0});
  session.Load({MakeRival(recordDrive(0)), MakeRival(recordDrive(30))});
  EXPECT_TRUE(session.race->CarManager()->GetRivalCarNonAlloc(0)->IsReplayMode());
  EXPECT_FALSE(session.race->CarManager()->GetRivalCarNonAlloc(1)->IsReplayMode());
}

// A recording can be older than a ramp on its road. The recorded car would then drive through the ramp, so the game rejects the
// recording.
TEST(RecordedRace, IsRejectedIfItLeadsThroughARamp) {
  WholeRace session({.rivals = 0});
  session.rules.level = "track_LA_DTN_jumpCity";
  session.Load();
  const LevelController& level = *session.race->Level();
  // height: m above the road. One drive leads through the ramp, one over it.
  for (const auto& [height, isAccepted] : {std::pair(0.f, false), {8.f, true}}) {
    Replays::Replay drive;
    for (const Ref<TrackPiece>& piece : level.trackManager->ActiveTrackPieces())
      for (const Ref<AISteeringNode>& node : piece->aiNodes()) {
        const bool isLeap = content::ReadPieceName(ModelNameOf(*piece)).shape == content::Shape::Leap;
        const bool isOnRamp = isLeap && node->Position().y > piece->Entrance->Position().y + 1;
        const float y = isOnRamp ? piece->Entrance->Position().y + height : node->Position().y;
        constexpr int keyframesPerNode = 10;  // MatchesRoad checks only every tenth
        drive.Keyframes.insert(drive.Keyframes.end(), keyframesPerNode, {.Position = {node->Position().x, y, node->Position().z}});
      }
    EXPECT_EQ(drive.MatchesRoad(level), isAccepted) << height;
  }
}

// The road may have changed since a drive was recorded. If a bend was straighter then, the recorded car would now drive through a
// wall, so the game rejects the recording.
TEST(RecordedRace, IsRejectedIfItCutsABend) {
  WholeRace session({.rivals = 0});
  session.rules.level = "track_LA_RVR_easyPeasyRemade";
  session.Load();
  const LevelController& level = *session.race->Level();
  // curvature: of the recorded bends, relative to today's road.
  for (const auto& [curvature, isAccepted] : {std::pair(1.f, true), {.8f, false}}) {
    Replays::Replay drive;
    for (const Ref<TrackPiece>& piece : level.trackManager->ActiveTrackPieces())
      for (const Ref<AISteeringNode>& node : piece->aiNodes()) {
        const bool isInBend = content::ReadPieceName(ModelNameOf(*piece)).shape == content::Shape::Sweep;
        const float entranceX = piece->Entrance->Position().x;
        const float lateralOffset = (node->Position().x - entranceX) * (isInBend ? curvature : 1);
        const Vector3 position(entranceX + lateralOffset, node->Position().y, node->Position().z);
        // A keyframe halfway between the nodes, since long steps count as respawns.
        if (!drive.Keyframes.empty()) drive.Keyframes.push_back({.Position = (drive.Keyframes.back().Position + position) * .5f});
        drive.Keyframes.push_back({.Position = position});
      }
    EXPECT_EQ(drive.MatchesRoad(level), isAccepted) << curvature;
  }
}
