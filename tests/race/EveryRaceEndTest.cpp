// Checks that the player's whole car is visible at the end of every race of the sheets: after a victory, a defeat or a wreck
// anywhere on the road. Takes three seconds per race, so it runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceEnd*'
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/TriggerRaceEnd.h"
#include "tests/race/CarVisibility.h"
#include "tests/race/DriveToTheEnd.h"
#include "tests/race/TrackPlace.h"

using namespace engine;
using KovraEngine::DriftCar;

ENUM(RaceEnd, Won, Lost, Wrecked)

struct DISABLED_EveryRaceEnd : testing::TestWithParam<std::tuple<int, RaceEnd>> {};

static void EndRace(SheetRace& session, RaceEnd end) {
  if (end == RaceEnd::Wrecked) {
    session.Player().invincible = false;
    session.race->RemoveCurrentScriptedSequence();
    session.Player().Crash();
    world::Play(SheetRace::offerDelay);  // waits until the player can choose to continue
    session.race->RaceExtenderReject();
    return;
  }
  // Ends the race as TriggerRaceEnd does.
  const int place = end == RaceEnd::Won ? 1 : session.race->CarManager()->HowManyCars();
  TriggerRaceEnd::FinishPlayer(place, /*playVictorySequence=*/true);
  session.race->SetEngineState(end == RaceEnd::Won ? ENGINESTATE::wonLevel : ENGINESTATE::lostLevel);
}

namespace {
// A rectangle. The edges of the picture are at 0 and 1.
struct PictureArea {
  Vector3 low{Infinity};
  Vector3 high{-Infinity};
};
}  // namespace

// Returns the area that the car covers, or nothing if a part of the car is behind the camera.
static std::optional<PictureArea> AreaInPicture(const Camera& camera, const DriftCar& car) {
  const MeshCollider& hull = *car.vehicle->MeshCollider;
  const Bounds& box = hull.Mesh()->bounds;
  PictureArea area;
  for (const float x : {-1.f, 1.f})
    for (const float y : {-1.f, 1.f})
      for (const float z : {-1.f, 1.f}) {
        const Vector3 corner = hull.object->Transform()->TransformPoint(box.center + box.extents * Vector3(x, y, z));
        const Vector3 position = camera.WorldToViewport(corner);
        if (position.z <= camera.nearPlane) return {};
        area.low = glm::min(area.low, position);
        area.high = glm::max(area.high, position);
      }
  return area;
}

// Returns the share of the car that is visible between the black bars.
static float VisibleShare(const Camera& camera, const DriftCar& car) {
  const float barHeight = Kovra::DeviceScreen::IsLandscape() ? .1f : .11f;  // share of the picture's height; see BlackBarsReveal
  const std::optional<PictureArea> area = AreaInPicture(camera, car);
  if (!area) return 0;
  const auto shareBetweenBorders = [](float low, float high, float border) {
    return Clamp01((std::min(high, 1 - border) - std::max(low, border)) / (high - low));
  };
  return shareBetweenBorders(area->low.x, area->high.x, 0) * shareBetweenBorders(area->low.y, area->high.y, barHeight);
}

namespace {
// Checks in each frame how the camera shows its subject, and adds up the time of each fault.
class EndView {
 public:
  // mayCropCar: the car may be partly outside of the picture
  EndView(const GameEngine& race, bool mayCropCar) : race(race), mayCropCar(mayCropCar) {
    for (const Ref<DriftCar>& rival : race.CarManager()->GetRivalCarsNonAlloc()) rivals.push_back(rival);
  }
  // time: s since the end of the race
  void Update(float time, float deltaTime) {
    const char* const fault = CurrentFault();
    if (!fault) return;
    faultyTimes[fault] += deltaTime;
    if (firstFault.empty()) firstFault = PlaceOf(*GameEngine::PlayerCar()) + " after " + std::to_string(time) + " s";
  }
  float FaultyTime() const {
    float sum = 0;
    for (const auto& [fault, time] : faultyTimes) sum += time;
    return sum;
  }
  std::string Report() const { return testing::PrintToString(faultyTimes) + ", first on " + firstFault; }

 private:
  static Vector3 MiddleOf(const SceneObject& car) { return car.Transform()->Position() + Vector3Up * .7f; }

  const char* CurrentFault() const {          // null if there is none
    constexpr float minDistance = 2.5f;       // m from the camera to its subject
    constexpr float minRivalDistance = 2.2f;  // m; nearer cars fill the picture
    constexpr float minVisibleShare = .8f;
    const Camera& camera = *race.Camera()->Camera();
    const Vector3 eye = PositionOf(camera);
    SceneObject& subject = CameraSubject(race);
    const auto isNear = [&](const Ref<DriftCar>& rival) {
      return rival && rival->object != &subject && Distance(eye, MiddleOf(*rival->object)) < minRivalDistance;
    };
    if (!IsInPicture(camera, MiddleOf(subject))) return "out of the picture";
    if (Distance(eye, MiddleOf(subject)) < minDistance || std::ranges::any_of(rivals, isNear)) return "too near";
    constexpr float minClearFraction = .97f;  // of the line of sight; its end may touch the ground below the car
    if (Scenery::HitFraction(eye, MiddleOf(subject)) < minClearFraction) return "hidden";
    const Ref<DriftCar> car = subject.Get<DriftCar>();
    return car && !mayCropCar && VisibleShare(camera, *car) < minVisibleShare ? "cut off" : nullptr;
  }

  const GameEngine& race;
  const bool mayCropCar;
  std::vector<Ref<DriftCar>> rivals;         // including those that are wrecked later
  std::map<std::string, float> faultyTimes;  // s
  std::string firstFault;
};
}  // namespace

TEST_P(DISABLED_EveryRaceEnd, ShowsTheCar) {
  const auto [number, end] = GetParam();
  const Row<DRace> rules = SheetRace::Numbered(number);
  if (!rules) GTEST_SKIP();
  SetScreenFormat((number + int(end)) % 2 ? ScreenFormat::Portrait : ScreenFormat::Landscape);  // alternates between the tests
  SheetRace session(*rules);
  const int seed = SheetRace::RandomSeed() + number;
  ASSERT_TRUE(session.StartForSimulatedPlayer(seed));
  EndView view(*session.race, /*mayCropCar=*/end == RaceEnd::Wrecked);  // a wrecked car tumbles
  // Takedown races are won by the last takedown, so the test drives until then, to include the camera's view of it. All other races
  // end at a random place on the road.
  const bool endsWithTakedown = session.row.IsModeTakedown() && end == RaceEnd::Won;
  const float drivingTime = endsWithTakedown ? 100 : RandomGenerator(seed).Range(3.f, 30.f);  // s
  DriveToTheEnd(session, practised, drivingTime);
  if (session.race->EngineState() == ENGINESTATE::running) EndRace(session, end);

  constexpr float step = 1 / 60.f;                             // s
  constexpr float settlingTime = .7f;                          // s; the view isn't checked until the new shot has begun
  const float duration = end == RaceEnd::Wrecked ? 20 : 4.5f;  // s
  for (float time = 0; time < duration; time += step) {
    world::Frames(1, step);
    if (time >= settlingTime) view.Update(time, step);
  }
  EXPECT_LT(view.FaultyTime(), 1.5f) << session.row.id << ", " << EnumNames<RaceEnd>::Of(end) << ": " << view.Report();
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceEnd,
    testing::Combine(SheetRace::Numbers(), testing::Values(RaceEnd::Won, RaceEnd::Lost, RaceEnd::Wrecked)));
