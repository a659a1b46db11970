// The order of the cars during a race and at the finish.
#include "content/tracks/PieceModel.h"
#include "game/race/opponents/AISteering.h"
#include "tests/race/SheetRace.h"
#include "tests/race/TrackPlace.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

// In a close race, the player and a rival often cross the finish line in the same physics step. The player then counts as first,
// even if the rival is a little ahead, and whichever car is processed first.
TEST(RaceRanking, InATieWithARivalThePlayerIsFirstInAllLists) {
  for (const bool isPlayerProcessedFirst : {true, false}) {
    Reset();
    WholeRace session({.rivals = 1});
    session.Start();
    DriftCar& player = session.Player();
    DriftCar& rival = *session.race->CarManager()->GetRivalCarNonAlloc(0);
    DriftCar& processedFirst = isPlayerProcessedFirst ? player : rival;
    DriftCar& processedLast = isPlayerProcessedFirst ? rival : player;
    const auto isLastAhead = [&] { return processedFirst.TrackProgressP() < processedLast.TrackProgressP(); };
    ASSERT_TRUE(session.PlayUntil(isLastAhead, 60));
    processedFirst.FinishLap(/*finishPlacement=*/1);
    processedLast.FinishLap(/*finishPlacement=*/2);
    EXPECT_EQ(player.FinishPosition, 0);
    EXPECT_EQ(player.CurrentRacePosition, 0);
    EXPECT_TRUE(session.race->CarManager()->GetCarsFinishingList().front()->IsPlayer);
  }
}

TEST(RaceRanking, APlayerWhoQuitsIsLast) {
  WholeRace session({.rivals = 1});
  session.Start();
  world::Play(8);
  DriftCar& rival = *session.race->CarManager()->GetRivalCarNonAlloc(0);
  // Puts the rival behind the player, who would be first without quitting.
  rival.object->Transform()->SetPosition(PositionOf(session.Player()) - session.Player().object->Transform()->Forward() * 15.f);
  session.race->QuitRace();
  EXPECT_TRUE(session.race->CarManager()->GetCarsFinishingList().back()->IsPlayer);
}

// Returns the z coordinate of the road's centre line at the point nearest to the car. All roads lead along z, but bends turn them
// by up to 60 degrees, so cars that are side by side can have different z coordinates.
static float DistanceAlongRoad(const DriftCar& car) {
  const Ref<TrackPiece> piece = GameEngine::Instance()->Level()->trackManager->GetTrackPieceUnderObject(car.object);
  if (!piece) return PositionOf(car).z;
  const content::Piece& road = content::LoadPiece(ModelNameOf(*piece));
  const Vector3 position = piece->object->Transform()->InverseTransformPoint(PositionOf(car));
  const auto middle = [&](size_t i) { return (road.leftEdge[i] + road.rightEdge[i]) * .5f; };
  Vector3 nearest = middle(0);
  for (size_t i = 1; i < road.leftEdge.size(); ++i) {
    const Vector3 start = middle(i - 1), segment = middle(i) - start;
    const Vector3 point = start + segment * Clamp01(Dot(position - start, segment) / SqrMagnitude(segment));
    if (Distance(point, position) < Distance(nearest, position)) nearest = point;
  }
  return PositionOf(*piece).z + nearest.z;
}

namespace {
// A car in one frame, to compare it with the next frame.
struct CarState {
  Vector3 position;
  float distance;  // m along the road
  float progress;  // m, as measured by the game
  int frames = 0;  // since the start or the last respawn

  bool IsJustPlaced() const { return frames < 3; }  // its progress is inaccurate
};
using CarStates = std::map<DriftCar*, CarState>;
}  // namespace

static CarStates FindCarStates(const GameEngine& race, const CarStates& lastStates) {
  CarStates states;
  for (const Ref<DriftCar>& car : race.CarManager()->GetAllCarsNonAlloc()) {
    if (car->DidCrash || car->HasCompletedLap() || car->TrackProgress() <= 0) continue;
    CarState& state = states[car.Get()];
    state = {PositionOf(*car), DistanceAlongRoad(*car), car->TrackProgress()};
    const auto last = lastStates.find(car.Get());
    const bool wasPlaced = last == lastStates.end() || Distance(state.position, last->second.position) > maxMovementPerFrame;
    if (!wasPlaced) state.frames = last->second.frames + 1;
  }
  return states;
}

static void ExpectGrowingProgress(const CarStates& lastStates, const CarStates& states) {
  for (const auto& [car, state] : states) {
    if (state.IsJustPlaced()) continue;
    const CarState& last = lastStates.at(car);
    if (state.distance > last.distance) {
      ASSERT_GE(state.progress, last.progress) << PlaceOf(*car);
    }
  }
}

static void ExpectRankedByDistance(const CarStates& states) {
  constexpr float carLength = 4;  // m
  for (const auto& [car, state] : states)
    for (const auto& [other, otherState] : states) {
      const bool isClearlyAhead = state.distance > otherState.distance + carLength;
      if (!isClearlyAhead || state.IsJustPlaced() || otherState.IsJustPlaced()) continue;
      ASSERT_LT(car->CurrentRacePosition, other->CurrentRacePosition) << PlaceOf(*car) << " behind " << PlaceOf(*other);
    }
}

// The car that is further along the road is ahead, whichever branch it takes, and driving on never reduces a car's progress.
TEST(RaceRanking, FollowsTheRoad) {
  int framesOnBranches = 0;
  for (const char* id : {"Wildcard_LA_4", "HeroEsc_Round_01_Race04", "Daily_Takedown_Race01"}) {  // races with branches
    Reset();
    SCOPED_TRACE(id);
    SheetRace session(SheetRace::Named(id));
    ASSERT_TRUE(session.StartAndWait());
    CarStates states;
    for (int frame = 0; frame < 60 * 60 && session.race->EngineState() == running; ++frame) {
      if (frame == 15 * 60) session.Player().Respawn({.enableCameraSequence = true});  // this must not disturb the ranking
      world::Frames(1, 1 / 60.);
      const CarStates lastStates = std::exchange(states, FindCarStates(*session.race, states));
      ExpectGrowingProgress(lastStates, states);
      ExpectRankedByDistance(states);
      if (HasFatalFailure()) return;
      for (const auto& [car, state] : states)
        if (car->Navigator()->NearestNode()->isAltPath) ++framesOnBranches;
    }
  }
  EXPECT_GT(framesOnBranches, 0);
}
