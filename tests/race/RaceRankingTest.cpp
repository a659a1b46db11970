// The order of the cars during a race and at the finish.
#include "content/tracks/PieceTemplates.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/track/TrackManager.h"
#include "tests/race/SheetRace.h"
#include "tests/race/ViewChecks.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

// Races are so close that both often cross the line in the same step.
TEST(WholeRace, InATieWithARivalThePlayerIsFirstInAllLists) {
  for (const bool isCountedFirst : {true, false}) {
    Reset();
    WholeRace whole({.rivals = 1});
    whole.Start();
    DriftCar &player = whole.Player(), &rival = *whole.race->CarManager()->GetRivalCarNonAlloc(0);
    const auto isBehind = [&] { return player.TrackProgressP() < rival.TrackProgressP(); };
    for (int i = 0; i < 3600 && isBehind() != isCountedFirst; ++i) world::Frames(1, 1 / 60.);
    ASSERT_EQ(isBehind(), isCountedFirst);
    DriftCar &first = isCountedFirst ? player : rival, &second = isCountedFirst ? rival : player;
    first.FinishLap(1);
    second.FinishLap(2);
    EXPECT_EQ(player.FinishPosition, 0);
    EXPECT_EQ(player.CurrentRacePosition, 0);
    EXPECT_TRUE(whole.race->CarManager()->GetCarsFinishingList().front()->IsPlayer);
  }
}

// Returns the z coordinate of the road's centre line at the point nearest to the car. All roads lead along z, but bends turn them
// by up to 60 degrees, so cars that are side by side can have different z coordinates.
static float DistanceAlongRoad(const DriftCar& car) {
  const Ref<TrackPiece> piece = GameEngine::Instance()->Level()->trackManager->GetTrackPieceUnderObject(car.object);
  if (!piece) return PositionOf(car).z;
  const std::string& name = piece->object->name;
  const content::Piece& road = content::ModelOf(name.substr(0, name.find('(')));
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

// The car that is further along the road is ahead, whichever branch it takes, and driving on never reduces a car's progress.
TEST(WholeRace, RankingFollowsTheRoad) {
  constexpr float step = 1 / 60.f;  // s
  constexpr float carLength = 4;    // m
  constexpr float maxMovement = 3;  // m; more than any car drives in a frame
  int framesOnBranches = 0;
  for (const char* id : {"Wildcard_LA_4", "HeroEsc_Round_01_Race04", "Daily_Takedown_Race01"}) {
    Reset();
    SCOPED_TRACE(id);
    SheetRace whole(SheetRace::Named(id));
    ASSERT_TRUE(whole.StartAndWait());
    struct CarState {
      Vector3 position;
      float distance;  // m along the road
      float progress;  // m
      int frames = 0;  // since the start or the last respawn
    };
    std::map<DriftCar*, CarState> states;
    for (float time = 0; time < 60 && whole.race->EngineState() == running; time += step) {
      if (std::abs(time - 15) < step / 2) whole.Player().Respawn({.enableCameraSequence = true});
      world::Frames(1, step);
      const auto lastStates = std::exchange(states, {});
      for (const Ref<DriftCar>& car : whole.race->CarManager()->GetAllCarsNonAlloc()) {
        if (car->DidCrash || car->HasCompletedLap() || car->TrackProgress() <= 0) continue;
        CarState& state = states[car.Get()];
        state = {PositionOf(*car), DistanceAlongRoad(*car), car->TrackProgress()};
        const auto last = lastStates.find(car.Get());
        if (last == lastStates.end() || Distance(state.position, last->second.position) > maxMovement) continue;
        state.frames = last->second.frames + 1;
        const bool hasDrivenOn = state.frames >= 3 && state.distance > last->second.distance;
        if (hasDrivenOn) {
          ASSERT_GE(state.progress, last->second.progress) << PieceUnder(*car);
        }
        framesOnBranches += car->Navigator()->NearestNode()->isAltPath;
      }
      for (const auto& [car, state] : states)
        for (const auto& [other, otherState] : states) {
          const bool isJustPlaced = std::min(state.frames, otherState.frames) < 3;
          const bool isClearlyAhead = state.distance > otherState.distance + carLength;
          if (isJustPlaced || !isClearlyAhead) continue;
          ASSERT_LT(car->CurrentRacePosition, other->CurrentRacePosition) << PieceUnder(*car) << " behind " << PieceUnder(*other);
        }
    }
  }
  EXPECT_GT(framesOnBranches, 0);
}
