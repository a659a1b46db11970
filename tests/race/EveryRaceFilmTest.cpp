// Checks that each shot of the cinematics before races shows its subject in most frames, in landscape and portrait format, and that
// the player gets back control afterwards. Prints a line for each shot, which also tells how fast the camera turns. Takes some
// seconds per race, so it runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceFilm*'
#include "engine/animation/VirtualCamera.h"
#include "tests/race/CarVisibility.h"
#include "tests/race/SheetRace.h"

using namespace engine;

namespace {
// What the race camera shows in a frame.
struct View {
  std::string name;  // name of the virtual camera or sequence that controls the view, or "Chase" for the camera behind the player
  Vector3 subject;   // position of what the shot shows
  Vector3 forward;   // direction of the camera

  // A virtual camera takes precedence over a sequence, and a sequence over the camera behind the player.
  static View Now(const GameEngine& race) {
    constexpr float maxDistance = .5f;  // m from the race camera to the virtual camera that controls it
    const Transform& eye = *race.Camera()->Camera()->object->Transform();
    for (const VirtualCamera* camera : VirtualCamera::Running())  // if several run, the one at the eye's position controls the view
      if (camera->lookAt && Distance(camera->State().Position(), eye.Position()) < maxDistance)
        return {camera->object->name, camera->lookAt->Position(), eye.Forward()};
    const SceneObject& subject = CameraSubject(race);
    const bool isPlayer = &subject == GameEngine::PlayerCar()->object;
    constexpr float bodyHeight = .7f;  // m from a car's position, which is on the ground, to the middle of its body
    const Vector3 middle = subject.Transform()->Position() + (isPlayer ? Vector3Up * bodyHeight : Vector3Zero);
    const Ref<KovraEngine::ScriptedSequence> sequence = race.CurrentScriptedSequence();
    return {sequence ? sequence->object->Parent()->name : "Chase", middle, eye.Forward()};
  }
};

// One shot of a cinematic: the faults of its frames, and how the camera moves.
struct ShotStatistics {
  static constexpr int minFrames = 3;  // shorter shots are transitions
  std::string name;
  int frames = 0;
  std::map<ViewFault, int> faults;  // number of frames with each fault
  Vector3 lastForward{0};
  float maxTurn = 0;             // the camera's fastest turn, in degrees per frame
  float minDistance = Infinity;  // m
  float maxDistance = 0;         // m

  void AddFrame(const Camera& camera, const View& view) {
    ++frames;
    const float distance = Distance(PositionOf(camera), view.subject);
    minDistance = std::min(minDistance, distance);
    maxDistance = std::max(maxDistance, distance);
    constexpr int settlingFrames = 2;  // after a cut, the camera's last direction belongs to the previous shot
    if (frames > settlingFrames) maxTurn = std::max(maxTurn, Angle(view.forward, lastForward));
    lastForward = view.forward;
    ++faults[FaultOf(camera, view.subject)];
  }
  static ViewFault FaultOf(const Camera& camera, Vector3 subject) {
    constexpr float radius = 5;  // m; cars within it belong to the subject
    constexpr int minHiddenPoints = 3;
    if (!IsInPicture(camera, subject)) return ViewFault::OutOfPicture;
    const Vector3 right = camera.object->Transform()->Right();
    const auto isSubject = [&](const RaycastHit& hit) { return Distance(hit.point, subject) <= radius; };
    const std::array pointsOnSubject{Vector3Zero, right, -right, Vector3Up * .5f, -Vector3Up * .4f};  // m from the subject's middle
    return WhatHides(camera, subject, pointsOnSubject, minHiddenPoints, isSubject);
  }
  void PrintAndCheck(const std::string& race) {
    if (frames < minFrames) return;
    std::cout << "film\t" << race << '\t' << name << '\t' << frames << " frames";
    for (const auto& [fault, count] : faults) std::cout << '\t' << EnumNames<ViewFault>::Of(fault) << ' ' << count;
    std::cout << "\tturns by " << maxTurn << " degrees\t" << minDistance << " to " << maxDistance << " m" << std::endl;
    const int faultyFrames = frames - faults[ViewFault::None];
    EXPECT_LE(faultyFrames, frames / 3) << race << ", " << name;
  }
};
}  // namespace

struct DISABLED_EveryRaceFilm : testing::TestWithParam<std::tuple<int, ScreenFormat>> {};

TEST_P(DISABLED_EveryRaceFilm, ShowsItsSubject) {
  const auto [number, format] = GetParam();
  const Row<DRace> rules = SheetRace::Numbered(number);
  if (!rules) GTEST_SKIP();
  SetScreenFormat(format);
  SheetRace session(*rules);
  const std::string id = session.row.id + " " + std::string(EnumNames<ScreenFormat>::Of(format));
  int hideRequests = 0;  // requests to hide the gauges that haven't been followed by one to show them
  const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::hide_ui) ++hideRequests;
    if (event.eventType == HUD_EVENT_TYPE::show_ui) --hideRequests;
  });
  ASSERT_TRUE(session.StartWithIntro());
  ShotStatistics shot;
  const auto recordFrame = [&] {  // returns true once the race has begun
    if (session.race->EngineState() == ENGINESTATE::running) return true;
    const View view = View::Now(*session.race);
    if (view.name != shot.name) {
      shot.PrintAndCheck(id);
      shot = {.name = view.name};
    }
    shot.AddFrame(*session.race->Camera()->Camera(), view);
    return false;
  };
  ASSERT_TRUE(session.PlayUntil(recordFrame, 40)) << id;
  shot.PrintAndCheck(id);
  EXPECT_EQ(hideRequests, 0) << id << ": the gauges stay hidden";

  const bool isLesson = dynamic_cast<DTrainingRace*>(&session.row);  // a lesson may change camera and speed at once
  if (isLesson) return;
  // After the cinematic, the player must get back the usual camera and the normal speed of time, at least for a moment: a hit can
  // start slow motion again.
  const auto hasControl = [&] { return Clock::scale == 1 && !session.race->CurrentScriptedSequence(); };
  EXPECT_TRUE(session.PlayUntil(hasControl, 1.5f)) << id;
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceFilm,
    testing::Combine(SheetRace::Numbers(), testing::Values(ScreenFormat::Landscape, ScreenFormat::Portrait)));
