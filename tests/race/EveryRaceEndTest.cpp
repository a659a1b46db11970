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

// ---- ending a race at any place

// Ends the race with a trigger, as some levels do.
static void FinishRace(const SheetRace& session, bool isWon) {
  const Ref<TriggerRaceEnd> trigger = world::Make<TriggerRaceEnd>();
  trigger->m_WinRace = isWon;
  trigger->FinishPlacement = isWon ? 1 : session.race->CarManager()->HowManyCars();
  trigger->PlayStandardVictorySequence = true;
  trigger->Trigger();
}

static void EndWithAWreck(const SheetRace& session) {
  session.Player().invincible = false;
  session.race->RemoveCurrentScriptedSequence();
  session.Player().Crash();
  world::Play(SheetRace::offerDelay);  // waits until the player can choose to continue
  session.race->RaceExtenderReject();
}

// ---- the view of the car

// Returns how much of the range from low to high is visible if a border on both sides of the picture is covered. The picture
// reaches from 0 to 1.
static float ShareInPicture(float low, float high, float border) {
  return Clamp01((std::min(high, 1 - border) - std::max(low, border)) / (high - low));
}

// Returns the share of the car that is visible between the black bars above and below the picture; 0 if a part of the car is behind
// the camera.
static float VisibleShare(const Camera& camera, const DriftCar& car) {
  const MeshCollider& hull = *car.vehicle->MeshCollider;
  const Bounds& box = hull.Mesh()->bounds;
  Vector3 low(Infinity), high(-Infinity);  // the area that the car covers in the picture
  for (int corner = 0; corner < 8; ++corner) {
    // Each bit of the corner's number selects a side of one axis.
    const Vector3 side(corner & 1 ? 1 : -1, corner & 2 ? 1 : -1, corner & 4 ? 1 : -1);
    const Vector3 position = camera.WorldToViewport(hull.object->Transform()->TransformPoint(box.center + box.extents * side));
    if (position.z <= camera.nearPlane) return 0;
    low = glm::min(low, position);
    high = glm::max(high, position);
  }
  const float barHeight = Kovra::DeviceScreen::IsLandscape() ? .1f : .11f;  // share of the height, as in hud/Film.json
  return ShareInPicture(low.x, high.x, /*border=*/0) * ShareInPicture(low.y, high.y, barHeight);
}

// What is wrong with the camera's view of its subject, which is usually the player's car. CutOff: the car is partly outside of the
// picture.
ENUM(EndViewFault, None, OutOfPicture, TooNear, RivalTooNear, Hidden, CutOff)

namespace {
// Checks the camera's view in each frame, and adds up the time of each fault.
class EndView {
 public:
  // mayCropCar: the car may be partly outside of the picture
  EndView(const GameEngine& race, bool mayCropCar) : race(race), mayCropCar(mayCropCar) {
    for (const Ref<DriftCar>& rival : race.CarManager()->GetRivalCarsNonAlloc()) rivals.push_back(rival);
  }
  // time: s since the end of the race
  void Update(float time, float deltaTime) {
    const EndViewFault fault = CurrentFault();
    if (fault == EndViewFault::None) return;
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
  static Vector3 MiddleOf(const SceneObject& car) {
    constexpr float height = .7f;  // m from a car's position, which is on the ground, to the middle of its body
    return car.Transform()->Position() + Vector3Up * height;
  }

  EndViewFault CurrentFault() const {
    constexpr float minDistance = 2.5f;       // m from the camera to its subject
    constexpr float minClearFraction = .97f;  // of the line of sight; its end may touch the ground below the car
    constexpr float minVisibleShare = .8f;
    const Camera& camera = *race.Camera()->Camera();
    const Vector3 eye = PositionOf(camera);
    SceneObject& subject = CameraSubject(race);
    if (!IsInPicture(camera, MiddleOf(subject))) return EndViewFault::OutOfPicture;
    if (Distance(eye, MiddleOf(subject)) < minDistance) return EndViewFault::TooNear;
    if (IsRivalNear(eye, subject)) return EndViewFault::RivalTooNear;
    if (FirstSceneryHit(eye, MiddleOf(subject)).fraction < minClearFraction) return EndViewFault::Hidden;
    const Ref<DriftCar> car = subject.Get<DriftCar>();
    const bool isCutOff = car && !mayCropCar && VisibleShare(camera, *car) < minVisibleShare;
    return isCutOff ? EndViewFault::CutOff : EndViewFault::None;
  }
  bool IsRivalNear(Vector3 eye, const SceneObject& subject) const {
    constexpr float minDistance = 2.2f;  // m; nearer cars fill the picture
    return std::ranges::any_of(rivals, [&](const Ref<DriftCar>& rival) {
      return rival && rival->object != &subject && Distance(eye, MiddleOf(*rival->object)) < minDistance;
    });
  }

  const GameEngine& race;
  const bool mayCropCar;
  std::vector<Ref<DriftCar>> rivals;          // including those that are wrecked later
  std::map<EndViewFault, float> faultyTimes;  // s
  std::string firstFault;                     // its place and time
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
  if (session.race->EngineState() == ENGINESTATE::running) {
    if (end == RaceEnd::Wrecked) EndWithAWreck(session);
    else FinishRace(session, /*isWon=*/end == RaceEnd::Won);
  }

  constexpr float step = 1 / 60.f;                             // s
  constexpr float settlingTime = .7f;                          // s; the view isn't checked until the new shot has begun
  constexpr float maxFaultyTime = 1.5f;                        // s
  const float duration = end == RaceEnd::Wrecked ? 20 : 4.5f;  // s
  for (float time = 0; time < duration; time += step) {
    world::Frames(1, step);
    if (time >= settlingTime) view.Update(time, step);
  }
  EXPECT_LT(view.FaultyTime(), maxFaultyTime) << session.row.id << ", " << EnumNames<RaceEnd>::Of(end) << ": " << view.Report();
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceEnd,
    testing::Combine(SheetRace::Numbers(), testing::Values(RaceEnd::Won, RaceEnd::Lost, RaceEnd::Wrecked)));
