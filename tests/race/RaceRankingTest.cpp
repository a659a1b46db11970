// The order of the cars during a race and at the finish.
#include "content/tracks/PieceModel.h"
#include "game/race/opponents/AISteering.h"
#include "tests/race/SheetRace.h"
#include "tests/race/TrackPlace.h"
using namespace engine;
using namespace KovraEngine;

// ---- the finish

// In a close race, the player and a rival often cross the finish line in the same physics step. The player then counts as first,
// even if the rival is a little ahead, and whichever car is processed first.
TEST(RaceRanking, InATieWithARivalThePlayerIsFirstInAllLists) {
  for (const bool isPlayerProcessedFirst : {true, false}) {
    SCOPED_TRACE(isPlayerProcessedFirst);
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
  world::Play(8);  // the cars gain speed
  const DriftCar& player = session.Player();
  const DriftCar& rival = *session.race->CarManager()->GetRivalCarNonAlloc(0);
  // Puts the rival behind the player, who would be first without quitting.
  rival.object->Transform()->SetPosition(PositionOf(player) - player.object->Transform()->Forward() * 15.f);
  session.race->QuitRace();
  EXPECT_TRUE(session.race->CarManager()->GetCarsFinishingList().back()->IsPlayer);
}

// ---- the road

// Returns the z coordinate of the road's centre line at the point nearest to the car. All roads lead along z, but bends turn them
// by up to 60 degrees, so cars that are side by side can have different z coordinates.
static float RoadZ(const DriftCar& car) {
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
// Checks in each frame that the game's ranking agrees with the positions of the cars on the road.
class RankingMonitor {
 public:
  explicit RankingMonitor(const GameEngine& race) : race(race) {}

  int FramesOnBranches() const { return framesOnBranches; }  // of all cars

  // Drives for this time, or until the race ends or a check fails.
  void Drive(float seconds) {
    for (float time = 0; time < seconds && race.EngineState() == ENGINESTATE::running; time += 1 / 60.f) {
      world::Frames(1, 1 / 60.);
      const CarStates lastStates = std::exchange(states, FindStates(states));
      CheckProgress(lastStates);
      CheckRanking();
      if (testing::Test::HasFatalFailure()) return;
      for (const auto& [car, state] : states)
        if (car->Navigator()->NearestNode()->isAltPath) ++framesOnBranches;
    }
  }

 private:
  struct CarState {
    Vector3 position;
    float roadZ;
    float progress;             // m, as measured by the game
    int framesSincePlaced = 0;  // since the start or the last respawn

    bool HasExactProgress() const { return framesSincePlaced >= 3; }
  };
  using CarStates = std::map<DriftCar*, CarState>;

  // Returns the states of all cars that are driving.
  CarStates FindStates(const CarStates& lastStates) const {
    CarStates found;
    for (const Ref<DriftCar>& car : race.CarManager()->GetAllCarsNonAlloc()) {
      if (car->DidCrash || car->HasCompletedLap() || car->TrackProgress() <= 0) continue;
      CarState state{.position = PositionOf(*car), .roadZ = RoadZ(*car), .progress = car->TrackProgress()};
      const auto last = lastStates.find(car.Get());
      const bool wasPlaced = last == lastStates.end() || Distance(state.position, last->second.position) > maxMovementPerFrame;
      if (!wasPlaced) state.framesSincePlaced = last->second.framesSincePlaced + 1;
      found.emplace(car.Get(), state);
    }
    return found;
  }

  // Driving on never reduces a car's progress.
  void CheckProgress(const CarStates& lastStates) const {
    for (const auto& [car, state] : states) {
      if (!state.HasExactProgress()) continue;
      const CarState& last = lastStates.at(car);
      const bool hasDrivenOn = state.roadZ > last.roadZ;
      ASSERT_TRUE(!hasDrivenOn || state.progress >= last.progress) << PlaceOf(*car);
    }
  }

  // The car that is further along the road is ahead.
  void CheckRanking() const {
    constexpr float carLength = 4;  // m
    for (const auto& [car, state] : states)
      for (const auto& [other, otherState] : states) {
        const bool isClearlyAhead = state.roadZ > otherState.roadZ + carLength;
        if (!isClearlyAhead || !state.HasExactProgress() || !otherState.HasExactProgress()) continue;
        ASSERT_LT(car->CurrentRacePosition, other->CurrentRacePosition) << PlaceOf(*car) << " behind " << PlaceOf(*other);
      }
  }

  const GameEngine& race;
  CarStates states;
  int framesOnBranches = 0;
};
}  // namespace

TEST(RaceRanking, FollowsTheRoadOnAllBranches) {
  int framesOnBranches = 0;
  for (const char* id : {"Wildcard_LA_4", "HeroEsc_Round_01_Race04", "Daily_Takedown_Race01"}) {  // races with branches
    Reset();
    SCOPED_TRACE(id);
    SheetRace session(SheetRace::Named(id));
    ASSERT_TRUE(session.StartAndWait());
    RankingMonitor monitor(*session.race);
    monitor.Drive(15);
    session.Player().Respawn({.enableCameraSequence = true});  // this must not disturb the ranking
    monitor.Drive(45);
    if (HasFatalFailure()) return;
    framesOnBranches += monitor.FramesOnBranches();
  }
  EXPECT_GT(framesOnBranches, 0) << "no car takes a branch, so the test shows nothing";
}
