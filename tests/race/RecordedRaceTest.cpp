// Recording a drive, and racing against the recording.
#include "content/tracks/PieceModel.h"
#include "game/race/replays/ReplaySystem.h"
#include "game/race/track/AISteeringNode.h"
#include "tests/race/TrackPlace.h"
#include "tests/race/WholeRace.h"
using namespace engine;
using namespace KovraEngine;
using Replays::Replay;

// ---- recording

static Replay& CurrentRecording(const WholeRace& session) { return *session.race->CarManager()->PlayerRecorder()->Replay(); }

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

// ---- rivals that follow a recording

static Shared<DGhost> MakeRecordedRival(const Shared<Replay>& recording) {
  const auto rival = MakeShared<DGhost>(/*userID=*/7, /*userName=*/"Kim", Vehicles::VehicleDescriptor("Car=gtx"), /*pi=*/1000);
  rival->SetReplay(recording);
  return rival;
}

namespace {
struct RecordedLap {
  Shared<Replay> recording;
  float time;  // s
};
}  // namespace

static RecordedLap RecordLap(const char* level) {
  WholeRace session({.rivals = 0});
  session.rules.level = level;
  session.Start();
  EXPECT_TRUE(session.PlayUntil(ENGINESTATE::wonLevel));
  const auto recording = MakeShared<Replay>();
  recording->Deserialize(CurrentRecording(session).SerializeToBase64());  // as a rival on another device gets it
  return {recording, session.Player().Laptime()};
}

// Returns the height in m above the road; nothing if the position is beside the road.
static std::optional<float> HeightAboveRoad(const LevelController& level, Vector3 position) {
  float ground = 0;
  if (!level.TryGetGroundHeightAt(position, ground, {.heightOffset = 30})) return {};
  return position.y - ground;
}

// Replays can also be driven on another day, since the same level and track seed always give the same road.
TEST(RecordedRace, IsReplayedOnTheRoadToTheFinish) {
  for (const char* level : {"track_LA_RVR_QRY_redRiver", "track_SI_BNK_siloDropDropDrop", "track_LA_DTN_jumpCity"}) {
    SCOPED_TRACE(level);
    Reset();
    const RecordedLap lap = RecordLap(level);
    Reset();
    WholeRace session({.rivals = 0});
    session.rules.level = level;
    session.Start({MakeRecordedRival(lap.recording)}, /*playerPI=*/300);  // slow, so that the player doesn't finish first
    const Ref<DriftCar> rival = session.race->CarManager()->GetRivalCarNonAlloc(0);
    ASSERT_TRUE(rival && rival->IsReplayMode());
    while (rival->IsReplayMode() && session.race->TimeElapsed() < lap.time - .5f) {
      world::Frames(1, 1 / 60.);
      const bool isPlayerAhead = session.Player().TrackProgressVal() > rival->TrackProgressVal();
      if (isPlayerAhead) session.Player().Handling()->SetVelocity(Vector3Zero);  // the race must not end before the rival finishes
      const std::optional<float> height = HeightAboveRoad(*session.race->Level(), PositionOf(*rival));
      ASSERT_TRUE(height) << "beside the road after " << session.race->TimeElapsed() << " s";
      ASSERT_GT(*height, -.5f) << session.race->TimeElapsed();
      ASSERT_LT(*height, 15) << session.race->TimeElapsed();
    }
    EXPECT_NEAR(session.race->TimeElapsed(), lap.time, 1) << "the rival doesn't follow the recording to its end";
  }
}

// A recording can be damaged. The AI then drives the car, at its own pace.
TEST(RecordedRace, ARivalWithoutARecordingGetsItsOwnTime) {
  const Shared<DGhost> rival = MakeRecordedRival(/*recording=*/nullptr);
  rival->lapTime = 1;
  WholeRace session({.rivals = 0});
  session.Start({rival});
  world::Play(3);
  EXPECT_GT(session.race->CarManager()->GetRivalCarNonAlloc(0)->FinishedLaptime(), 2);
}

// Returns the positions of the driving line's nodes.
static std::vector<Vector3> FindDrivingLine() {
  WholeRace session({.rivals = 0});
  session.Load();
  std::vector<Vector3> line;
  for (auto node = session.race->Level()->FirstPiece()->firstAINode(); node; node = node->nextNode)
    line.push_back(node->Position());
  return line;
}

// If the road has changed since the recording, the ghost would drive beside it. Then the AI drives this rival instead.
TEST(RecordedRace, IsReplacedByTheAIIfItLeavesTheRoad) {
  const std::vector<Vector3> line = FindDrivingLine();
  const auto recordDrive = [&](float offsetInSecondHalf) {  // m to the right
    const auto recording = MakeShared<Replay>();
    for (size_t i = 0; i < line.size(); ++i) {
      const bool isSecondHalf = i >= line.size() / 2;
      const Vector3 offset(isSecondHalf ? offsetInSecondHalf : 0, 0, 0);
      recording->AddKeyframe({.Timestamp = float(i) * .5f, .Position = line[i] + offset});
    }
    return recording;
  };
  Reset();
  WholeRace session({.rivals = 0});
  session.Load({MakeRecordedRival(recordDrive(0)), MakeRecordedRival(recordDrive(30))});
  EXPECT_TRUE(session.race->CarManager()->GetRivalCarNonAlloc(0)->IsReplayMode());
  EXPECT_FALSE(session.race->CarManager()->GetRivalCarNonAlloc(1)->IsReplayMode());
}

// ---- recordings that are older than a change of their road

// Returns the positions of a drive along the road as it was. oldPosition: returns where a node of today's road was
static std::vector<Vector3> DriveAlongOldRoad(
    const LevelController& level, const std::function<Vector3(const TrackPiece& piece, Vector3 node)>& oldPosition) {
  std::vector<Vector3> positions;
  for (const Ref<TrackPiece>& piece : level.trackManager->ActiveTrackPieces())
    for (const Ref<AISteeringNode>& node : piece->aiNodes()) positions.push_back(oldPosition(*piece, node->Position()));
  return positions;
}
static content::Shape ShapeOf(const TrackPiece& piece) { return content::ReadPieceName(ModelNameOf(piece)).shape; }

// A recorded car would drive through a ramp that has been added since, so the game rejects the recording.
TEST(RecordedRace, IsRejectedIfItLeadsThroughARamp) {
  WholeRace session({.rivals = 0});
  session.rules.level = "track_LA_DTN_jumpCity";
  session.Load();
  const LevelController& level = *session.race->Level();
  constexpr float throughRamp = 0, overRamp = 8;  // m above the road before the ramp
  for (const float height : {throughRamp, overRamp}) {
    const std::vector<Vector3> positions = DriveAlongOldRoad(level, [&](const TrackPiece& piece, Vector3 node) {
      const float road = piece.Entrance->Position().y;
      const bool isOnRamp = ShapeOf(piece) == content::Shape::Leap && node.y > road + 1;
      return isOnRamp ? Vector3(node.x, road + height, node.z) : node;
    });
    Replay drive;
    constexpr int keyframesPerNode = 10;  // MatchesRoad compares only every tenth keyframe with the ground
    for (const Vector3& position : positions)
      drive.Keyframes.insert(drive.Keyframes.end(), keyframesPerNode, {.Position = position});
    EXPECT_EQ(drive.MatchesRoad(level), height == overRamp) << height;
  }
}

// If a bend was straighter when the drive was recorded, the recorded car would now drive through a wall, so the game rejects the
// recording.
TEST(RecordedRace, IsRejectedIfItCutsABend) {
  WholeRace session({.rivals = 0});
  session.rules.level = "track_LA_RVR_easyPeasyRemade";
  session.Load();
  const LevelController& level = *session.race->Level();
  constexpr float unchanged = 1, straighter = .8f;  // curvature of the old bends, relative to today's
  for (const float curvature : {unchanged, straighter}) {
    const std::vector<Vector3> positions = DriveAlongOldRoad(level, [&](const TrackPiece& piece, Vector3 node) {
      if (ShapeOf(piece) != content::Shape::Sweep) return node;
      const float startX = piece.Entrance->Position().x;
      return Vector3(startX + (node.x - startX) * curvature, node.y, node.z);
    });
    Replay drive;
    for (const Vector3& position : positions) {
      // A keyframe halfway between the nodes, since long steps count as respawns.
      if (!drive.Keyframes.empty()) drive.Keyframes.push_back({.Position = (drive.Keyframes.back().Position + position) * .5f});
      drive.Keyframes.push_back({.Position = position});
    }
    EXPECT_EQ(drive.MatchesRoad(level), curvature == unchanged) << curvature;
  }
}
