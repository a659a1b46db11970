// Checks that the player's whole car is visible at the end of every race of the sheets: after a victory, a defeat or a wreck
// anywhere on the road. Takes three seconds per race, so it runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceEnd*'
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/TriggerRaceEnd.h"
#include "tests/race/CarVisibility.h"
#include "tests/race/DriveToTheEnd.h"

using namespace engine;

enum class End { Won, Lost, Wrecked };
static const char* const endNames[] = {"won", "lost", "wrecked"};

struct DISABLED_EveryRaceEnd : testing::TestWithParam<std::tuple<int, End>> {};

static void Finish(SheetRace& whole, End end) {
  if (end == End::Wrecked) {
    whole.Player().invincible = false;
    whole.race->RemoveCurrentScriptedSequence();
    whole.Player().Crash();
    world::Frames(90, 1 / 60.);
    return whole.race->RaceExtenderReject();
  }
  TriggerRaceEnd::FinishPlayer(end == End::Won ? 1 : whole.race->CarManager()->HowManyCars(), true);
  whole.race->SetEngineState(end == End::Won ? ENGINESTATE::wonLevel : ENGINESTATE::lostLevel);
}

// Returns the object that the camera shows: usually the player's car, but also a faster rival, or another car at the end of a
// lesson.
static SceneObject& Subject(const WholeRace& whole) {
  const Ref<KovraEngine::ScriptedSequence> shot = whole.race->CurrentScriptedSequence();
  return shot && shot->customLookTarget && !shot->lookAtPlayer ? *shot->customLookTarget->object : *whole.Player().object;
}

// Returns the fraction of the car that is visible between the black bars.
static float VisibleFraction(const Camera& camera, const KovraEngine::DriftCar& car) {
  const float barHeight = Kovra::DeviceScreen::IsLandscape() ? .1f : .11f;  // of the picture's height
  const MeshCollider& hull = *car.vehicle->MeshCollider;
  const Bounds& box = hull.Mesh()->bounds;
  Vector3 min(Infinity), max(-Infinity);
  for (int i = 0; i < 8; ++i) {
    const Vector3 corner(i & 1 ? 1 : -1, i & 2 ? 1 : -1, i & 4 ? 1 : -1);
    const Vector3 position = camera.WorldToViewport(hull.object->Transform()->TransformPoint(box.center + box.extents * corner));
    if (position.z <= camera.nearPlane) return 0;
    min = glm::min(min, position);
    max = glm::max(max, position);
  }
  const auto visibleFraction = [](float min, float max, float border) {
    return Clamp01((std::min(max, 1 - border) - std::max(min, border)) / (max - min));
  };
  return visibleFraction(min.x, max.x, 0) * visibleFraction(min.y, max.y, barHeight);
}

TEST_P(DISABLED_EveryRaceEnd, ShowsTheCar) {
  const auto [number, end] = GetParam();
  const std::vector<Row<DRace>> races = SheetRace::All();
  if (number >= int(races.size())) return;
  SetScreenFormat((number + int(end)) % 2);
  SheetRace whole(*races[size_t(number)]);
  const int seed = 3 + number + testing::UnitTest::GetInstance()->random_seed();
  ASSERT_TRUE(whole.StartForSimulatedPlayer(seed));
  RandomGenerator random(seed);
  constexpr float step = 1 / 60.f;
  std::vector<Ref<KovraEngine::DriftCar>> others;  // including wrecks
  for (auto& rival : whole.race->CarManager()->GetRivalCarsNonAlloc()) others.push_back(rival);
  const bool isHunt = whole.row.IsModeTakedown() && end == End::Won;  // ends with a shot of the wreck
  DriveToTheEnd(whole, practised, isHunt ? 100 : random.Range(3.f, 30.f));
  if (whole.race->EngineState() == ENGINESTATE::running) Finish(whole, end);

  const float duration = end == End::Wrecked ? 20 : 4.5f;  // s
  constexpr float settlingTime = .7f;                      // s
  float hiddenTime = 0;                                    // s behind something
  float missedTime = 0;                                    // s out of the picture
  float nearTime = 0;                                      // s in which the subject or another car is too near to the camera
  float cutTime = 0;                                       // s in which a part of the car is out of the picture
  std::string firstFault;                                  // its position and time
  for (float time = 0; time < duration; time += step) {
    world::Frames(1, step);
    if (time < settlingTime) continue;
    const Camera& camera = *whole.race->Camera()->Camera();
    const Vector3 eye = camera.object->Transform()->Position();
    SceneObject& subject = Subject(whole);
    const Vector3 subjectPosition = subject.Transform()->Position() + Vector3Up * .7f;
    const auto car = end == End::Wrecked ? nullptr : subject.Get<KovraEngine::DriftCar>();  // a tumbling wreck may be cut off
    const auto isOtherNear = [&](const Ref<KovraEngine::DriftCar>& other) {
      return other && other->object != &subject && Distance(eye, PositionOf(*other) + Vector3Up * .7f) < 2.2f;
    };
    const bool isNear = Distance(eye, subjectPosition) < 2.5f || std::ranges::any_of(others, isOtherNear);
    if (!IsInPicture(camera, subjectPosition)) missedTime += step;
    else if (isNear) nearTime += step;
    else if (Scenery::HitFraction(eye, subjectPosition) < .97f) hiddenTime += step;
    else if (car && VisibleFraction(camera, *car) < .8f) cutTime += step;
    else continue;
    if (firstFault.empty()) firstFault = PieceUnder(whole.Player()) + " after " + std::to_string(time) + " s";
  }
  EXPECT_LT(hiddenTime + missedTime + nearTime + cutTime, 1.5f)
      << whole.row.id << ", " << endNames[int(end)] << ": the car is hidden for " << hiddenTime << " s, not in the picture for "
      << missedTime << " s, too near for " << nearTime << " s, cut for " << cutTime << " s, on " << firstFault;
}

INSTANTIATE_TEST_SUITE_P(
    OfTheSheets, DISABLED_EveryRaceEnd, testing::Combine(SheetRace::Numbers(), testing::Values(End::Won, End::Lost, End::Wrecked)));
