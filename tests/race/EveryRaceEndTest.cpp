// What is seen at the end of every race of the sheets: whoever wins, loses or is wrecked, anywhere on the way, sees his car. Three
// seconds a race, so it runs only when asked for:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceEnd*'    GTEST_TOTAL_SHARDS, GTEST_SHARD_INDEX share it out
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/TriggerRaceEnd.h"
#include "tests/race/Driven.h"
#include "tests/race/Shown.h"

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

// The player's car, but where a lesson ends with a film about somebody else's.
static Vector3 Subject(const WholeRace& whole) {
  const Ref<KovraEngine::ScriptedSequence> shot = whole.race->CurrentScriptedSequence();
  const bool isOfOther = shot && shot->customLookTarget && !shot->lookAtPlayer && !shot->SetCameraBehindPlayerForCustomLookTarget;
  return (isOfOther ? shot->customLookTarget->Position() : PlaceOf(whole.Player())) + Vector3Up * .7f;
}

TEST_P(DISABLED_EveryRaceEnd, ShowsTheCar) {
  const auto [number, end] = GetParam();
  const std::vector<Row<DRace>> all = SheetRace::All();
  if (number >= int(all.size())) return;
  HoldScreen((number + int(end)) % 2);
  SheetRace whole(*all[size_t(number)]);
  const int seed = 3 + number + testing::UnitTest::GetInstance()->random_seed();
  ASSERT_TRUE(whole.StartByHand(seed));
  RandomGenerator dice(seed);
  constexpr float step = 1 / 60.f;
  std::vector<Ref<KovraEngine::DriftCar>> others;  // wrecks, too
  for (auto& rival : whole.race->CarManager()->GetRivalCarsNonAlloc()) others.push_back(rival);
  const bool isHunt = whole.row.IsModeTakedown() && end == End::Won;  // ends with a wreck
  DriveToTheEnd(whole, practised, isHunt ? 100 : dice.Range(3.f, 30.f));
  if (whole.race->EngineState() == ENGINESTATE::running) Finish(whole, end);

  const float longest = end == End::Wrecked ? 20 : 4.5f, settling = .7f;  // s
  float hidden = 0, missed = 0, near = 0;                                 // s; the last: to any car
  std::string where;
  for (float time = 0; time < longest; time += step) {
    world::Frames(1, step);
    if (time < settling) continue;
    const Camera& camera = *whole.race->Camera()->Camera();
    const Vector3 from = camera.object->Transform()->Position();
    const Vector3 car = Subject(whole);
    const bool isNear = Distance(from, car) < 2.5f || std::ranges::any_of(others, [&](const Ref<KovraEngine::DriftCar>& other) {
      return other && Distance(from, PlaceOf(*other) + Vector3Up * .7f) < 2.2f;
    });
    float* fault = !IsInPicture(camera, car) ? &missed : isNear ? &near : Scenery::Hides(from, car) < .97f ? &hidden : nullptr;
    if (!fault) continue;
    *fault += step;
    if (where.empty()) where = PieceUnder(whole.Player()) + " after " + std::to_string(time) + " s";
  }
  EXPECT_LT(hidden + missed + near, 1.5f) << whole.row.id << ", " << ends[int(end)] << ": the car is hidden for " << hidden
                                          << " s, not in the picture for " << missed << " s, too near for " << near << " s, on "
                                          << where;
}

INSTANTIATE_TEST_SUITE_P(
    OfTheSheets, DISABLED_EveryRaceEnd, testing::Combine(SheetRace::Numbers(), testing::Values(End::Won, End::Lost, End::Wrecked)));
