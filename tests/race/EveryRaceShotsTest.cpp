// Checks that each camera shot in every race of the sheets shows its car, in landscape and portrait format. A practised player
// drives, and is thrown off the road from time to time. Takes some seconds per race, so it runs only on request, see
// tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceShots*'
// Prints a line for each shot: the number of frames in which the car is visible, and the faults in the others.
#include "core/NonGameplayRandom.h"
#include "game/race/takedowns/TakedownEvent.h"
#include "game/race/takedowns/TakedownEventManager.h"
#include "tests/race/CarVisibility.h"
#include "tests/race/DriveToTheEnd.h"
#include "tests/race/TrackPlace.h"
#include "tools/LeaveRoad.h"

using namespace engine;
using KovraEngine::DriftCar;

namespace {

// Names of shots. Scripted sequences have the name of their object.
constexpr const char* chase = "Chase";        // the camera follows the car; not a sequence
constexpr const char* fall = "Fall";          // the car has left the road; not a sequence
constexpr const char* takedown = "Takedown";  // the sequence that RaceShots.cpp creates

// Returns the name of the shot that the race camera is showing.
std::string CurrentShot(const GameEngine& race) {
  if (race.EngineState() == ENGINESTATE::outOfBounds) return fall;
  const Ref<KovraEngine::ScriptedSequence> sequence = race.CurrentScriptedSequence();
  return sequence ? sequence->object->name : chase;
}

// The frames of a shot, from one cut or camera movement to the next.
struct Shot {
  std::string name;
  std::string start;                // place and time
  std::map<ViewFault, int> frames;  // number of frames with each fault

  int FaultyFrames() const {
    int count = 0;
    for (const auto& [fault, faultyFrames] : frames)
      if (Matters(fault)) count += faultyFrames;
    return count;
  }
  bool Matters(ViewFault fault) const {
    if (fault == ViewFault::OutOfPicture || fault == ViewFault::TooSmall) return true;
    // After a fall the car may be hidden, since beyond the last wall it can land in a house or behind a hill.
    return fault != ViewFault::None && name != fall;
  }
  void Print(const std::string& race) const {
    std::cout << "shot\t" << race << '\t' << name << '\t' << start;
    for (const auto& [fault, count] : frames) std::cout << '\t' << EnumNames<ViewFault>::Of(fault) << ' ' << count;
    std::cout << '\n';
  }
};

// How long the takedown shots of a race show what they should: the wreck in the centre, and the player's car beside it.
struct TakedownView {
  int frames = 0;
  int framesWithWreck = 0;
  int framesWithPlayer = 0;

  void AddFrame(const DriftCar& wreck, const DriftCar& player) {
    ++frames;
    if (IsInMiddleOfPicture(wreck)) ++framesWithWreck;
    if (CheckView(player) == ViewFault::None) ++framesWithPlayer;
  }
  // Fails if one of the cars is visible for less than half of the time.
  void Check(const std::string& race) const {
    EXPECT_GE(2 * framesWithWreck, frames) << race << ": the wreck isn't visible for long enough";
    EXPECT_GE(2 * framesWithPlayer, frames) << race << ": the player's car isn't visible for long enough";
  }
};

// Records the shots of a race frame by frame. Prints and checks each of them when it ends.
class ShotRecorder {
 public:
  ShotRecorder(const SheetRace& session, std::string raceName) : session(session), raceName(std::move(raceName)) {}

  bool IsChase() const { return shot.name == chase; }

  // Call this in each frame. isFlyingOff: the car leaves the road, which the camera needn't follow before the fall is shown
  void Record(bool isFlyingOff) {
    const std::string name = CurrentShot(*session.race);
    if (name != shot.name) {
      FinishShot();
      shot = {name, PlaceOf(session.Player()) + " after " + std::to_string(session.race->TimeElapsed()) + " s", {}};
      return;  // the camera may still be in its old place
    }
    if (name == takedown) RecordTakedown();
    else if (!isFlyingOff || !IsChase()) ++shot.frames[CheckView(session.Player())];
  }

  // Call this at the end of the race.
  void Finish() const {
    FinishShot();
    takedownView.Check(raceName);
  }

 private:
  void RecordTakedown() {
    if (!wreck) return;  // without a wreck, the shot shows a gunship, which isn't a car
    ++shot.frames[CheckView(*wreck)];
    takedownView.AddFrame(*wreck, session.Player());
  }

  void FinishShot() const {
    constexpr int maxFaultyFrames = 60;  // one second
    if (shot.name.empty()) return;       // no shot has begun yet
    shot.Print(raceName);
    if (shot.name == takedown) return;  // takedown shots are checked all together at the end
    EXPECT_LE(shot.FaultyFrames(), maxFaultyFrames) << raceName << ", " << shot.name << " on " << shot.start;
  }

  const SheetRace& session;
  const std::string raceName;
  Shot shot;
  TakedownView takedownView;
  Ref<DriftCar> wreck;  // the car that was wrecked in the last takedown
  const Subscription takedownSubscription =
      session.race->TakedownEventManager()->OnTakedown.Add([this](const TakedownEvent& event) {
        if (shot.name != takedown) wreck = event.TargetCar;  // a running shot keeps its wreck
      });
};

}  // namespace

struct DISABLED_EveryRaceShots : testing::TestWithParam<std::tuple<int, ScreenFormat>> {};

TEST_P(DISABLED_EveryRaceShots, ShowTheirCar) {
  const auto [number, format] = GetParam();
  const Row<DRace> rules = SheetRace::Numbered(number);
  if (!rules) GTEST_SKIP();
  SetScreenFormat(format);
  NonGameplayRandom() = RandomGenerator(number);  // varies the camera position in large jumps
  SheetRace session(*rules);
  ASSERT_TRUE(session.StartForSimulatedPlayer());

  constexpr int throwInterval = 20 * 60;  // frames after which the player is thrown off the road again
  constexpr int flightDuration = 90;      // frames until the fall is shown
  ShotRecorder recorder(session, rules->id + " " + std::string(EnumNames<ScreenFormat>::Of(format)));
  int frame = 0;
  int flightEnd = 0;  // frame in which the last flight ends
  float side = 1;     // 1: the next flight leads to the right; -1: to the left
  DriveToTheEnd(session, practised, /*timeLimit=*/90, [&] {
    recorder.Record(/*isFlyingOff=*/frame < flightEnd);
    ++frame;
    if (frame % throwInterval != 0 || !recorder.IsChase()) return;
    KovraEngine::LeaveRoad(session.Player(), side);
    flightEnd = frame + flightDuration;
    side = -side;
  });
  recorder.Finish();
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceShots,
    testing::Combine(SheetRace::Numbers(), testing::Values(ScreenFormat::Landscape, ScreenFormat::Portrait)));
