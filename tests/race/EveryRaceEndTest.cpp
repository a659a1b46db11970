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
static const char* const ends[] = {"won", "lost", "wrecked"};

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

// Returns the share of the car that is visible between the black bars, 0 to 1.
static float PartInPicture(const Camera& camera, const KovraEngine::DriftCar& car) {
  const float bar = Kovra::DeviceScreen::IsLandscape() ? .1f : .11f;  // of the picture's height
  const MeshCollider& hull = *car.vehicle->MeshCollider;
  const Bounds& box = hull.Mesh()->bounds;
  Vector3 least(Infinity), most(-Infinity);
  for (int i = 0; i < 8; ++i) {
    const Vector3 corner(i & 1 ? 1 : -1, i & 2 ? 1 : -1, i & 4 ? 1 : -1);
    const Vector3 at = camera.WorldToViewport(hull.object->Transform()->TransformPoint(box.center + box.extents * corner));
    if (at.z <= camera.nearPlane) return 0;
    least = glm::min(least, at);
    most = glm::max(most, at);
  }
  const auto seen = [](float from, float to, float edge) {
    return Clamp01((std::min(to, 1 - edge) - std::max(from, edge)) / (to - from));
  };
  return seen(least.x, most.x, 0) * seen(least.y, most.y, bar);
}

TEST_P(DISABLED_EveryRaceEnd, ShowsTheCar) {
  const auto [number, end] = GetParam();
  const std::vector<Row<DRace>> all = SheetRace::All();
  if (number >= int(all.size())) return;
  SetScreenFormat((number + int(end)) % 2);
  SheetRace whole(*all[size_t(number)]);
  const int seed = 3 + number + testing::UnitTest::GetInstance()->random_seed();
  ASSERT_TRUE(whole.StartForSimulatedPlayer(seed));
  RandomGenerator dice(seed);
  constexpr float step = 1 / 60.f;
  std::vector<Ref<KovraEngine::DriftCar>> others;  // including wrecks
  for (auto& rival : whole.race->CarManager()->GetRivalCarsNonAlloc()) others.push_back(rival);
  const bool isHunt = whole.row.IsModeTakedown() && end == End::Won;  // ends with a shot of the wreck
  DriveToTheEnd(whole, practised, isHunt ? 100 : dice.Range(3.f, 30.f));
  if (whole.race->EngineState() == ENGINESTATE::running) Finish(whole, end);

  const float longest = end == End::Wrecked ? 20 : 4.5f, settling = .7f;  // s
  float hidden = 0, missed = 0, near = 0, cut = 0;                        // s; near: to any car
  std::string where;
  for (float time = 0; time < longest; time += step) {
    world::Frames(1, step);
    if (time < settling) continue;
    const Camera& camera = *whole.race->Camera()->Camera();
    const Vector3 from = camera.object->Transform()->Position();
    SceneObject& subject = Subject(whole);
    const Vector3 car = subject.Transform()->Position() + Vector3Up * .7f;
    const auto whose = end == End::Wrecked ? nullptr : subject.Get<KovraEngine::DriftCar>();  // a tumbling wreck may be cut off
    const bool isNear = Distance(from, car) < 2.5f || std::ranges::any_of(others, [&](const Ref<KovraEngine::DriftCar>& other) {
      return other && other->object != &subject && Distance(from, PositionOf(*other) + Vector3Up * .7f) < 2.2f;
    });
    if (!IsInPicture(camera, car)) missed += step;
    else if (isNear) near += step;
    else if (Scenery::HitFraction(from, car) < .97f) hidden += step;
    else if (whose && PartInPicture(camera, *whose) < .8f) cut += step;
    else continue;
    if (where.empty()) where = PieceUnder(whole.Player()) + " after " + std::to_string(time) + " s";
  }
  EXPECT_LT(hidden + missed + near + cut, 1.5f)
      << whole.row.id << ", " << ends[int(end)] << ": the car is hidden for " << hidden << " s, not in the picture for " << missed
      << " s, too near for " << near << " s, cut for " << cut << " s, on " << where;
}

INSTANTIATE_TEST_SUITE_P(
    OfTheSheets, DISABLED_EveryRaceEnd, testing::Combine(SheetRace::Numbers(), testing::Values(End::Won, End::Lost, End::Wrecked)));
