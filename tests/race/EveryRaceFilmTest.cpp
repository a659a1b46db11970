// Checks that each shot of the cinematics before races shows its subject in most frames, in landscape and portrait format, and that
// the player gets back control afterwards. Prints a line for each shot, which also tells how fast the camera turns. Takes some
// seconds per race, so it runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceFilm*'
#include "engine/animation/VirtualCamera.h"
#include "tests/race/CarVisibility.h"
#include "tests/race/SheetRace.h"

using namespace engine;

namespace {

// ---- what the race camera shows

// The view in one frame.
struct View {
  std::string shot;  // the virtual camera or the sequence that controls the view; "Chase" for the camera behind the player
  Vector3 subject;   // position of what the shot shows
};

// Returns the virtual camera that controls the view; null if there is none.
const VirtualCamera* ControllingCamera(Vector3 eye) {
  constexpr float maxDistance = .5f;  // m
  for (const VirtualCamera* camera : VirtualCamera::Running())
    if (camera->lookAt && Distance(camera->State().Position(), eye) < maxDistance) return camera;
  return nullptr;
}

View CurrentView(const GameEngine& race) {
  if (const VirtualCamera* camera = ControllingCamera(PositionOf(*race.Camera()->Camera())))
    return {camera->object->name, camera->lookAt->Position()};
  const Ref<KovraEngine::ScriptedSequence> sequence = race.CurrentScriptedSequence();
  const std::string shot = sequence ? sequence->object->Parent()->name : "Chase";
  const SceneObject& subject = CameraSubject(race);
  const bool isPlayer = &subject == GameEngine::PlayerCar()->object;
  constexpr float bodyHeight = .7f;  // m from a car's position, which is on the ground, to the middle of its body
  return {shot, subject.Transform()->Position() + (isPlayer ? Vector3Up * bodyHeight : Vector3Zero)};
}

ViewFault FaultOf(const Camera& camera, Vector3 subject) {
  if (!IsInPicture(camera, subject)) return ViewFault::OutOfPicture;
  constexpr float width = 1, heightAbove = .5f, heightBelow = .4f;  // m from the middle to the other points that are checked
  const Vector3 right = camera.object->Transform()->Right() * width;
  const std::array points{
      subject, subject + right, subject - right, subject + Vector3Up * heightAbove, subject - Vector3Up * heightBelow};
  const auto isSubject = [&](const RaycastHit& hit) {
    constexpr float radius = 5;  // m; cars within it belong to the subject
    return Distance(hit.point, subject) <= radius;
  };
  return WhatHides(PositionOf(camera), points, /*minHiddenPoints=*/3, isSubject);
}

// ---- shots

// One shot of a cinematic: the faults of its frames, and how the camera moves.
struct ShotStatistics {
  std::string name;
  int frames = 0;
  std::map<ViewFault, int> faults;  // number of frames with each fault
  Vector3 lastForward{0};
  float maxTurn = 0;             // the camera's fastest turn, in degrees per frame
  float minDistance = Infinity;  // m from the camera to the subject
  float maxDistance = 0;         // m

  void AddFrame(const Camera& camera, Vector3 subject) {
    ++frames;
    ++faults[FaultOf(camera, subject)];

    const float distance = Distance(PositionOf(camera), subject);
    minDistance = std::min(minDistance, distance);
    maxDistance = std::max(maxDistance, distance);

    constexpr int settlingFrames = 2;  // after a cut, the camera's last direction belongs to the previous shot
    const Vector3 forward = camera.object->Transform()->Forward();
    if (frames > settlingFrames) maxTurn = std::max(maxTurn, Angle(forward, lastForward));
    lastForward = forward;
  }
  void PrintAndCheck(const std::string& race) {
    constexpr int minFrames = 3;  // shorter shots are transitions
    if (frames < minFrames) return;
    std::cout << "film\t" << race << '\t' << name << '\t' << frames << " frames";
    for (const auto& [fault, count] : faults) std::cout << '\t' << EnumNames<ViewFault>::Of(fault) << ' ' << count;
    std::cout << "\tturns by " << maxTurn << " degrees\t" << minDistance << " to " << maxDistance << " m" << std::endl;
    const int faultyFrames = frames - faults[ViewFault::None];
    EXPECT_LE(faultyFrames, frames / 3) << race << ", " << name;
  }
};

// Plays until the race begins, and checks each shot. Returns false if the cinematic doesn't end.
bool CheckShots(const SheetRace& session, const std::string& label) {
  constexpr float maxDuration = 40, step = 1 / 60.f;  // s
  ShotStatistics shot;
  for (float time = 0; session.race->EngineState() != ENGINESTATE::running; time += step) {
    if (time > maxDuration) return false;
    const View view = CurrentView(*session.race);
    if (view.shot != shot.name) {
      shot.PrintAndCheck(label);
      shot = {.name = view.shot};
    }
    shot.AddFrame(*session.race->Camera()->Camera(), view.subject);
    world::Frames(1, step);
  }
  shot.PrintAndCheck(label);
  return true;
}

}  // namespace

struct DISABLED_EveryRaceFilm : testing::TestWithParam<std::tuple<int, ScreenFormat>> {};

TEST_P(DISABLED_EveryRaceFilm, ShowsItsSubjectAndReturnsControl) {
  const auto [number, format] = GetParam();
  const Row<DRace> rules = SheetRace::Numbered(number);
  if (!rules) GTEST_SKIP();
  SetScreenFormat(format);
  SheetRace session(*rules);
  const std::string label = session.row.id + " " + std::string(EnumNames<ScreenFormat>::Of(format));
  int hideRequests = 0;  // requests to hide the gauges that haven't been followed by one to show them
  const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::hide_ui) ++hideRequests;
    if (event.eventType == HUD_EVENT_TYPE::show_ui) --hideRequests;
  });
  ASSERT_TRUE(session.StartWithIntro());
  ASSERT_TRUE(CheckShots(session, label)) << label;
  EXPECT_EQ(hideRequests, 0) << label << ": the gauges stay hidden";

  const bool isLesson = dynamic_cast<DTrainingRace*>(&session.row);  // a lesson may change camera and speed at once
  if (isLesson) return;
  // It is enough if the player has the usual camera and the normal speed of time for a moment: a hit can start slow motion again.
  const auto hasControl = [&] { return Clock::scale == 1 && !session.race->CurrentScriptedSequence(); };
  EXPECT_TRUE(session.PlayUntil(hasControl, 1.5f)) << label;
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceFilm,
    testing::Combine(SheetRace::Numbers(), testing::Values(ScreenFormat::Landscape, ScreenFormat::Portrait)));
