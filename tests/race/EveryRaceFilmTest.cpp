// Checks that each shot of the cinematics before races shows its subject and moves smoothly, in landscape and portrait format.
// Prints a line for each shot. Takes some seconds per race, so it runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceFilm*'
#include "engine/animation/VirtualCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "tests/race/CarVisibility.h"
#include "tests/race/SheetRace.h"

using namespace engine;

namespace {
// The component that controls the camera, and the camera's subject.
struct View {
  std::string name;
  Vector3 subject;

  static View Now(const GameEngine& race) {
    const Transform& eye = *race.Camera()->Camera()->object->Transform();
    for (const VirtualCamera* each : VirtualCamera::Running())
      if (each->lookAt && Distance(each->State().Position(), eye.Position()) < .5f)
        return {each->object->name, each->lookAt->Position()};
    const Ref<KovraEngine::ScriptedSequence> sequence = race.CurrentScriptedSequence();
    const Vector3 player = PositionOf(*GameEngine::PlayerCar()) + Vector3Up * .7f;
    if (!sequence) return {"Chase", player};
    const bool looksElsewhere = sequence->customLookTarget && !sequence->lookAtPlayer;
    return {sequence->object->Parent()->name, looksElsewhere ? sequence->customLookTarget->Position() : player};
  }
};

// One shot of a cinematic: the number of its frames and of the faulty ones, and how the camera moves.
struct ShotStatistics {
  std::string name;
  int frames = 0, missed = 0, hidden = 0, behindCar = 0, within = 0;
  float quickest = 0, nearest = Infinity, farthest = 0;  // degrees per frame; m

  void Look(const Camera& camera, Vector3 subject, float turn) {
    ++frames;
    const Vector3 from = PositionOf(camera);
    nearest = std::min(nearest, Distance(from, subject));
    farthest = std::max(farthest, Distance(from, subject));
    if (frames > 2) quickest = std::max(quickest, turn);
    if (!IsInPicture(camera, subject)) {
      ++missed;
      return;
    }
    int walls = 0, inside = 0, cars = 0;
    const Transform& eye = *camera.object->Transform();
    for (const Vector3& off : {Vector3(0), eye.Right(), -eye.Right(), Vector3Up * .5f, -Vector3Up * .4f}) {
      const Vector3 to = from + (subject + off - from) * .95f;
      const Scenery::Hit hit = Scenery::FirstHit(from, to);
      constexpr int bodies = LayerMasks::Vehicle | LayerMasks::EngineRivalCar | LayerMasks::EngineCivilian;
      const RaycastHit car = Physics::Linecast(from, to, bodies, Triggers::Ignore);
      if (hit.fraction < 1 && hit.isFront) ++walls;
      else if (hit.fraction < 1) ++inside;
      else if (car && Distance(car.point, subject) > 5) ++cars;
    }
    if (walls >= 3) ++hidden;
    if (inside >= 3) ++within;
    if (cars >= 3) ++behindCar;
  }
  void Tell(const std::string& race) const {
    std::printf("film\t%s\t%s\tframes %d\tmissed %d\thidden %d\tbehind %d\twithin %d\tturn %.1f\t%.0f-%.0f m\n", race.c_str(),
        name.c_str(), frames, missed, hidden, behindCar, within, quickest, nearest, farthest);
  }
};
}  // namespace

struct DISABLED_EveryRaceFilm : testing::TestWithParam<std::tuple<int, bool>> {};

TEST_P(DISABLED_EveryRaceFilm, ShowsItsSubject) {
  const auto [number, isUpright] = GetParam();
  const std::vector<Row<DRace>> all = SheetRace::All();
  if (number >= int(all.size())) return;
  SetScreenFormat(isUpright);
  SheetRace whole(*all[size_t(number)]);
  const std::string id = whole.row.id + (isUpright ? " upright" : " wide");
  int hiddenGauges = 0;
  const Subscription ofGauges = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::hide_ui) ++hiddenGauges;
    if (event.eventType == HUD_EVENT_TYPE::show_ui) --hiddenGauges;
  });
  ASSERT_TRUE(whole.Start());
  ShotStatistics film;
  Vector3 before(0);
  const auto end = [&] {
    if (film.frames < 3) return;
    film.Tell(id);
    const int faulty = film.missed + film.hidden + film.behindCar + film.within;
    EXPECT_LE(faulty, film.frames / 3) << id << ", " << film.name;
  };
  int frame = 0;
  for (; frame < 40 * 60 && whole.race->EngineState() != ENGINESTATE::running; ++frame) {
    world::Frames(1, 1 / 60.);
    const Camera& camera = *whole.race->Camera()->Camera();
    const View view = View::Now(*whole.race);
    if (view.name != film.name) {
      end();
      film = {view.name};
    }
    const Vector3 way = camera.object->Transform()->Forward();
    film.Look(camera, view.subject, std::acos(Clamp(Dot(way, before), -1, 1)) * Rad2Deg);
    before = way;
  }
  end();
  ASSERT_EQ(whole.race->EngineState(), ENGINESTATE::running) << id;
  EXPECT_EQ(hiddenGauges, 0) << id;
  if (dynamic_cast<DTrainingRace*>(&whole.row)) return;  // a lesson may begin at once
  bool isGivenBack = false;  // the camera and the normal speed, at least for a moment, since a hit can slow time down again
  for (int left = 90; left > 0 && !isGivenBack; --left) {
    world::Frames(1, 1 / 60.);
    isGivenBack = Clock::scale == 1 && !whole.race->CurrentScriptedSequence();
  }
  EXPECT_TRUE(isGivenBack) << id;
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceFilm, testing::Combine(SheetRace::Numbers(), testing::Bool()));
