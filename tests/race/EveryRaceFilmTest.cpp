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
    const Vector3 eye = PositionOf(*race.Camera()->Camera());
    for (const VirtualCamera* camera : VirtualCamera::Running())
      if (camera->lookAt && Distance(camera->State().Position(), eye) < .5f)
        return {camera->object->name, camera->lookAt->Position()};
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
  int frames = 0;
  int missed = 0;
  int hidden = 0;
  int behindCar = 0;
  int within = 0;                // the camera is inside something
  float maxTurn = 0;             // degrees per frame
  float minDistance = Infinity;  // m
  float maxDistance = 0;         // m

  void AddFrame(const Camera& camera, Vector3 subject, float turn) {
    ++frames;
    const Vector3 eye = PositionOf(camera);
    minDistance = std::min(minDistance, Distance(eye, subject));
    maxDistance = std::max(maxDistance, Distance(eye, subject));
    if (frames > 2) maxTurn = std::max(maxTurn, turn);
    if (!IsInPicture(camera, subject)) {
      ++missed;
      return;
    }
    constexpr int carLayers = LayerMasks::Vehicle | LayerMasks::EngineRivalCar | LayerMasks::EngineCivilian;

    // Checks the subject and four points around it. It counts as hidden if most of them are.
    constexpr int minHiddenPoints = 3;
    int wallHits = 0;
    int insideHits = 0;
    int carHits = 0;
    const Vector3 right = camera.object->Transform()->Right();
    for (const Vector3& offset : {Vector3(0), right, -right, Vector3Up * .5f, -Vector3Up * .4f}) {
      const Vector3 point = eye + (subject + offset - eye) * .95f;
      const Scenery::Hit hit = Scenery::FirstHit(eye, point);
      const RaycastHit carHit = Physics::Linecast(eye, point, carLayers, Triggers::Ignore);
      if (hit.fraction < 1 && hit.isFront) ++wallHits;
      else if (hit.fraction < 1) ++insideHits;
      else if (carHit && Distance(carHit.point, subject) > 5) ++carHits;
    }
    if (wallHits >= minHiddenPoints) ++hidden;
    if (insideHits >= minHiddenPoints) ++within;
    if (carHits >= minHiddenPoints) ++behindCar;
  }
  void Print(const std::string& race) const {
    std::printf("film\t%s\t%s\tframes %d\tmissed %d\thidden %d\tbehind %d\twithin %d\tturn %.1f\t%.0f-%.0f m\n", race.c_str(),
        name.c_str(), frames, missed, hidden, behindCar, within, maxTurn, minDistance, maxDistance);
  }
};
}  // namespace

struct DISABLED_EveryRaceFilm : testing::TestWithParam<std::tuple<int, bool>> {};

TEST_P(DISABLED_EveryRaceFilm, ShowsItsSubject) {
  const auto [number, isUpright] = GetParam();
  const std::vector<Row<DRace>> races = SheetRace::All();
  if (number >= int(races.size())) return;
  SetScreenFormat(isUpright);
  SheetRace whole(*races[size_t(number)]);
  const std::string id = whole.row.id + (isUpright ? " upright" : " wide");
  int hiddenGauges = 0;
  const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::hide_ui) ++hiddenGauges;
    if (event.eventType == HUD_EVENT_TYPE::show_ui) --hiddenGauges;
  });
  ASSERT_TRUE(whole.Start());
  ShotStatistics shot;
  Vector3 lastForward(0);
  const auto endShot = [&] {
    if (shot.frames < 3) return;
    shot.Print(id);
    const int faulty = shot.missed + shot.hidden + shot.behindCar + shot.within;
    EXPECT_LE(faulty, shot.frames / 3) << id << ", " << shot.name;
  };
  constexpr int maxFrames = 40 * 60;
  for (int frame = 0; frame < maxFrames && whole.race->EngineState() != ENGINESTATE::running; ++frame) {
    world::Frames(1, 1 / 60.);
    const Camera& camera = *whole.race->Camera()->Camera();
    const View view = View::Now(*whole.race);
    if (view.name != shot.name) {
      endShot();
      shot = {view.name};
    }
    const Vector3 forward = camera.object->Transform()->Forward();
    shot.AddFrame(camera, view.subject, std::acos(Clamp(Dot(forward, lastForward), -1, 1)) * Rad2Deg);
    lastForward = forward;
  }
  endShot();
  ASSERT_EQ(whole.race->EngineState(), ENGINESTATE::running) << id;
  EXPECT_EQ(hiddenGauges, 0) << id;
  if (dynamic_cast<DTrainingRace*>(&whole.row)) return;  // a lesson may begin at once

  // The player gets the camera and the normal speed back, at least for a moment, since a hit can slow time down again.
  bool isGivenBack = false;
  for (int left = 90; left > 0 && !isGivenBack; --left) {
    world::Frames(1, 1 / 60.);
    isGivenBack = Clock::scale == 1 && !whole.race->CurrentScriptedSequence();
  }
  EXPECT_TRUE(isGivenBack) << id;
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceFilm, testing::Combine(SheetRace::Numbers(), testing::Bool()));
