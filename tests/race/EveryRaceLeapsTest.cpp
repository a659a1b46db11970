// Reports how a practised player fares on the large ramps of every race that has one: a line for each ramp, with the height of the
// jump, whether it was shown in slow motion, and the landing. Takes some seconds per race, so it runs only on request, see
// tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceLeaps*'
#include "core/NonGameplayRandom.h"
#include "game/race/session/RacePreparation.h"
#include "tests/race/CarVisibility.h"
#include "tests/race/DriveToTheEnd.h"

using namespace engine;
using namespace KovraEngine;

// Returns whether the track piece with this name has a large ramp.
static bool HasRamp(const std::string& piece) { return content::ReadPieceName(piece).shape == content::Shape::Leap; }

namespace {
// A jump, from the beginning of the ramp's track piece until some seconds after the car has left this piece.
struct Leap {
  std::string piece;

  // ---- at the end of the ramp
  float speed = 0;          // m/s
  float lateralOffset = 0;  // m to the right of the road's centre

  // ---- after the ramp
  float maxHeight = 0;        // m above the ground
  float minSpeed = Infinity;  // m/s
  float endTime = 0;          // race time in s at which the car left the track piece
  bool isWrecked = false;
  bool didRespawn = false;

  // ---- the view
  int frames = 0;
  int hiddenFrames = 0;  // frames in which the car isn't clearly visible, see CheckView
  bool hasSlowMotion = false;

  void Update(const GameEngine& race, const DriftCar& car, const TrackPiece& currentPiece) {
    const bool isOnPiece = HasRamp(ModelNameOf(currentPiece));
    const Vector3 position = currentPiece.object->Transform()->InverseTransformPoint(PositionOf(car));
    const bool isBeforeJump = isOnPiece && position.z < rampEnd;
    if (isBeforeJump) {  // the values of the last frame before the jump remain
      speed = car.Handling()->VelocityMagnitude();
      lateralOffset = position.x;
    } else {
      MeasureFlight(race, car);
    }
    if (isOnPiece) endTime = race.TimeElapsed();
    isWrecked |= car.IsDead();
    RecordView(race, car);
  }
  void Print(const DRace& race) const {
    std::cout << "leap\t" << race.id << '\t' << race.level << '\t' << piece;
    std::cout << '\t' << (hasSlowMotion ? "slow motion" : "usual view") << '\t' << maxHeight << " m";
    std::cout << '\t' << speed << " m/s\t" << lateralOffset << " m aside\tslowest " << minSpeed << " m/s";
    std::cout << "\thidden " << hiddenFrames << " of " << frames;
    std::cout << (isWrecked ? "\twrecked" : "") << (didRespawn ? "\trespawned" : "") << std::endl;
  }

 private:
  static constexpr float rampEnd = 172;  // m from the start of its track piece, as in content/tracks/CourseLayout.cpp

  void MeasureFlight(const GameEngine& race, const DriftCar& car) {
    minSpeed = std::min(minSpeed, car.Handling()->VelocityMagnitude());
    float ground = 0;
    if (race.Level()->TryGetGroundHeightAt(PositionOf(car), ground, {.heightOffset = 1}))
      maxHeight = std::max(maxHeight, PositionOf(car).y - ground);
  }
  void RecordView(const GameEngine& race, const DriftCar& car) {
    ++frames;
    if (CheckView(car) != ViewFault::None) ++hiddenFrames;
    const Ref<ScriptedSequence> shot = race.CurrentScriptedSequence();
    hasSlowMotion |= shot && shot->object->name == "Leap";
  }
};
}  // namespace

struct DISABLED_EveryRaceLeaps : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRaceLeaps, PrintAReport) {
  const Row<DRace> rules = SheetRace::Numbered(GetParam());
  if (!rules) GTEST_SKIP();
  const auto level = Resources::Load<LevelController>(RacePreparation::LevelPath(rules));
  if (std::ranges::none_of(level->trackManager->fixedTrackPieceIDSequence, &HasRamp)) return;

  NonGameplayRandom() = RandomGenerator(GetParam());  // selects one of the camera's views of a jump
  SheetRace session(*rules);
  ASSERT_TRUE(session.StartForSimulatedPlayer());
  std::optional<Leap> leap;  // the current one
  const Subscription respawnSubscription = session.Player().DidRespawn.Add([&](Vector3) {
    if (leap) leap->didRespawn = true;
  });
  DriveToTheEnd(session, practised, /*timeLimit=*/150, [&] {
    constexpr float timeAfter = 3;  // s for which the car is watched after it has left the ramp's track piece
    const DriftCar& car = session.Player();
    const Ref<TrackPiece> piece = session.race->Level()->trackManager->GetTrackPieceUnderObject(car.object);
    if (!piece) return;
    if (!leap && HasRamp(ModelNameOf(*piece))) leap = Leap{.piece = piece->object->name};
    if (!leap) return;
    leap->Update(*session.race, car, *piece);
    if (session.race->TimeElapsed() <= leap->endTime + timeAfter) return;
    leap->Print(session.row);
    leap.reset();
  });
  if (leap) leap->Print(session.row);  // the race has ended during the jump
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceLeaps, SheetRace::Numbers());
