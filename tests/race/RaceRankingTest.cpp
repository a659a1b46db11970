// The order of the cars during a race and at the finish.
#include <set>
#include "content/tracks/PieceModel.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/replays/DGhost.h"
#include "game/race/replays/Replay.h"
#include "game/race/track/GenericEventNode.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "tests/race/SheetRace.h"
#include "tests/race/TrackPlace.h"
using namespace engine;
using namespace KovraEngine;

// ---- the finish

static constexpr float finishSpeed = 50;  // m/s

// Lets the car drive towards the finish line. distance: from its front to the line in m; x: m to the right of the driving line
static void SendToLine(const WholeRace& session, DriftCar& car, float distance, float x) {
  Transform& transform = *car.object->Transform();
  const auto [position, rotation] = car.RespawnPoseFor({0, 0, session.FinishZ()}, /*overridingTransform=*/nullptr);
  transform.SetPositionAndRotation(position + Vector3Right * x, rotation);
  const float lineZ = session.race->Level()->GetFinishLineNode()->object->Get<Collider>()->WorldBounds().Min().z;
  const float frontZ = car.vehicle->MeshCollider->WorldBounds().Max().z;
  transform.SetPosition(transform.Position() + Vector3Forward * (lineZ - distance - frontZ));
  car.Handling()->SetVelocity(Vector3Forward * finishSpeed);
}

static void FinishRace(const WholeRace& session, double frameTime) {
  for (int frames = 0; frames < 60 && session.race->EngineState() == ENGINESTATE::running; ++frames) world::Frames(1, frameTime);
  world::Frames(5, frameTime);  // the rival finishes, too
}

// Finishes a race that only the first place wins, and expects all displays and reports to agree about the player's place.
static void FinishAndExpectPlace(const WholeRace& session, int place, double frameTime) {
  FinishRace(session, frameTime);
  EXPECT_THAT(session.announcements, testing::ElementsAre(place == 1 ? HUD_EVENT_TYPE::wonLevel : HUD_EVENT_TYPE::lostLevel));
  EXPECT_EQ(LevelGoalCheck::PlayerPlacementAtEnd(), place);
  EXPECT_EQ(session.Player().FinishPosition + 1, place) << "in the results";
  EXPECT_EQ(session.Player().CurrentRacePosition + 1, place) << "on the HUD";
  EXPECT_TRUE(session.race->CarManager()->GetCarsFinishingList().at(place - 1)->IsPlayer) << "in the list of all cars";
}

TEST(RaceRanking, TheFirstToCrossTheLineWinsAtAnyFrameRate) {
  std::vector<float> playerTimes;                // s
  std::set<std::pair<bool, bool>> reportOrders;  // isPlayerReportedFirst, isPlayerAhead
  for (const double frameTime : {1 / 60., 1 / 30., .1})
    for (const bool isPlayerReactivated : {true, false})
      for (const float playerLead : {-.2f, .2f}) {  // m; so small that both cars cross the line in the same physics step
        SCOPED_TRACE(testing::Message() << frameTime << " s, " << isPlayerReactivated << ", " << playerLead << " m");
        Reset();
        WholeRace session({.rivals = 1});
        session.rules.requiredPlacement = 1;
        session.Start();
        DriftCar& player = session.Player();
        DriftCar& rival = *session.race->CarManager()->GetRivalCarNonAlloc(0);
        const Ref<SceneObject> reactivated = isPlayerReactivated ? player.object : rival.object;
        reactivated->SetActive(false);  // this changes the order in which physics reports the cars
        world::Frames(10);              // the race time counts the first frames shorter than they are
        reactivated->SetActive(true);

        constexpr float distance = 2.5f;  // m
        SendToLine(session, player, distance, /*x=*/-3);
        SendToLine(session, rival, distance + playerLead, /*x=*/3);
        const float startTime = session.race->TimeElapsed();
        FinishAndExpectPlace(session, playerLead > 0 ? 1 : 2, frameTime);
        EXPECT_NEAR(rival.FinishedLaptime() - player.FinishedLaptime(), playerLead / finishSpeed, .001f);
        playerTimes.push_back(player.FinishedLaptime() - startTime);
        const bool isPlayerReportedFirst = player.carFinalPlacement < rival.carFinalPlacement;
        reportOrders.emplace(isPlayerReportedFirst, /*isPlayerAhead=*/playerLead > 0);
      }
  EXPECT_EQ(reportOrders.size(), 4) << "not all orders are tested";
  for (const float time : playerTimes) EXPECT_NEAR(time, playerTimes.front(), .001f);
}

TEST(RaceRanking, ARecordedRivalWinsByItsExactTime) {
  const auto rival = MakeShared<DGhost>(/*userID=*/7, /*userName=*/"Kim", Vehicles::VehicleDescriptor("Car=gtx"), /*pi=*/1000);
  {
    WholeRace session({.rivals = 0});
    session.Start();
    ASSERT_TRUE(session.PlayUntil(ENGINESTATE::wonLevel));
    world::Frames(2, .1);
    rival->SetReplay(session.race->CarManager()->GetPlayerReplay());
    EXPECT_EQ(rival->lapTime, session.Player().FinishedLaptime());
  }
  for (const float playerLead : {-.005f, .005f}) {  // s
    SCOPED_TRACE(playerLead);
    Reset();
    WholeRace session({.rivals = 0});
    session.rules.requiredPlacement = 1;
    session.Start({rival}, /*playerPI=*/300);  // slow, so that the player is still far from the line
    const auto timeLeft = [&] { return rival->lapTime - (session.race->TimeElapsed() - Clock::accumulator); };
    ASSERT_TRUE(session.PlayUntil([&] { return timeLeft() < .2f; }, 60));
    SendToLine(session, session.Player(), (timeLeft() - playerLead) * finishSpeed, /*x=*/-3);
    FinishAndExpectPlace(session, playerLead > 0 ? 1 : 2, /*frameTime=*/.1);
  }
}

TEST(RaceRanking, TheExactTimeDecidesWhetherThePlayerIsTooLate) {
  constexpr float distance = 4, tolerance = 1;  // m; s by which players may exceed the time limit
  for (const float timeLeft : {-.01f, .01f}) {  // s, at the finish
    SCOPED_TRACE(timeLeft);
    Reset();
    WholeRace session({.rivals = 0});
    session.rules.raceMode = DRace::eRaceMode::TimeTrial;
    session.rules.requiredPlacement = 0;
    session.rules.timeLimit = 90;
    session.Start();
    world::Play(2);  // a limit of 0 would be none
    SendToLine(session, session.Player(), distance, /*x=*/0);
    session.rules.timeLimit = session.race->TimeElapsed() + distance / finishSpeed + timeLeft - tolerance;
    FinishRace(session, /*frameTime=*/.1);
    EXPECT_EQ(session.race->EngineState(), timeLeft > 0 ? ENGINESTATE::wonLevel : ENGINESTATE::lostLevel);
  }
}

// At exactly the same time, the player counts as first, whichever car is processed first.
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
    SendToLine(session, processedFirst, /*distance=*/40, /*x=*/-3);
    SendToLine(session, processedLast, /*distance=*/20, /*x=*/3);
    world::Frames(2);
    ASSERT_LT(processedFirst.TrackProgressP(), processedLast.TrackProgressP());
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
