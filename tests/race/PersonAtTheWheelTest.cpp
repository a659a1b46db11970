// Somebody who is late, imprecise and learns as they go drives with each kind of steering, on quick and slow devices.
#include <deque>
#include "data/sheets/gameplay/VersusRaces.h"
#include "engine/input/Input.h"
#include "engine/window/Screen.h"
#include "profile/UserSettingsData.h"
#include "race/opponents/AISteering.h"
#include "tests/race/WholeRace.h"
using namespace engine;
using namespace KovraEngine;

namespace {

enum class Hands { Tap, Drag, PressKeys };

// Looks where the road goes in a second, and acts a fifth of a second later.
class Person {
 public:
  Person(Hands hands, float frame) : hands(hands), frame(frame), late(size_t(std::lround(.2f / frame))) {
    UserSettingsData::SetSteerControls(hands == Hands::Drag ? eSteeringType::Drag : eSteeringType::Tap);
  }
  ~Person() { Input::ReleaseAll(); }

  void Act(const DriftCar& car) {
    seen.push_back(Turn(car) + Random::Range(-.03f, .03f));
    if (seen.size() <= late) return;
    const float turn = seen.front();
    seen.pop_front();
    if (hands == Hands::Drag) return Drag(turn);
    left -= frame;
    if (side != 0 && left <= 0) Let(), left = .15f;    // and sees what came of it
    if (side == 0 && left <= 0 && std::abs(turn) > .05f) Press(turn > 0 ? 1 : -1), left = .08f + std::abs(turn) * .3f;
    if (side == 0 && hands == Hands::PressKeys && car.Handling()->BoostMeter() > .6f) Input::KeyDown(Key::Up), Input::KeyUp(Key::Up);
  }
  void Let() {
    side = 0, finger = .5f;
    if (hands == Hands::PressKeys) Input::KeyUp(Key::Left), Input::KeyUp(Key::Right);
    else Input::TouchUp(1);
  }

 private:
  static float Turn(const DriftCar& car) {             // radians to the right that the car still has to turn
    AISteering::AheadPointData ahead;
    const Vector3 velocity = car.Handling()->velocity(), nose = car.object->Transform()->Forward();
    if (!car.Navigator()->TryFindPointAheadOnSteeringPath(12 + Magnitude(velocity) * .9f, ahead)) return 0;
    const Vector3 way = ahead.Position - car.object->Transform()->Position(), heading = Magnitude(velocity) > 5 ? Normalized(velocity) + nose : nose;
    const float turn = std::remainder(std::atan2(way.x, way.z) - std::atan2(heading.x, heading.z), 2 * std::numbers::pi_v<float>);
    return turn - .25f * car.Handling()->carRB->AngularVelocity().y;   // it turns already
  }
  static Vector2 At(float x) { return {x * float(Screen::Width()), .3f * float(Screen::Height())}; }
  void Press(int to) {
    side = to;
    if (hands == Hands::PressKeys) Input::KeyDown(to > 0 ? Key::Right : Key::Left);
    else Input::TouchDown(1, At(to > 0 ? .8f : .2f));
  }
  void Drag(float turn) {
    if (side == 0) Input::TouchDown(1, At(finger)), side = 1;
    finger += Clamp(.5f + Clamp(turn * .06f, -.12f, .12f) - finger, -frame, frame);    // at most a screen's width in a second
    Input::TouchMove(1, At(finger));
  }

  Hands hands;
  float frame;                                         // s
  size_t late;                                         // frames
  std::deque<float> seen;
  int side = 0;                                        // that is held: -1 left, 1 right
  float left = 0;                                      // s, that it is held, or waited for
  float finger = .5f;                                  // share of the screen's width
};

struct Drive { int respawns = 0; float standing = 0, time = 0; bool wasWon = false; };     // s

Drive DriveAlong(const std::string& level, Hands hands, int framesASecond) {
  Reset();
  Random::Seed(3);
  WholeRace whole(0);
  whole.race->useAIPlayer = false;
  whole.rules.level = level, whole.rules.requiredPlacement = 1;
  whole.Load();
  whole.race->StartRace();
  world::Play(1);
  Input::TouchDown(1, {300, 100});                     // revs the engine: the countdown begins
  EXPECT_TRUE(whole.PlayUntil(ENGINESTATE::running, 30));
  Input::TouchUp(1);

  Drive drive;
  const float frame = 1 / float(framesASecond);
  Person person(hands, frame);
  const Subscription ofRespawns = whole.Player().DidRespawn.Add([&](Vector3) { ++drive.respawns, person.Let(); });
  while (whole.race->EngineState() == ENGINESTATE::running && whole.race->TimeElapsed() < 150) {
    person.Act(whole.Player());
    world::Frames(1, frame);
    if (Magnitude(whole.Player().Handling()->velocity()) < 5) drive.standing += frame;
  }
  drive.wasWon = whole.race->EngineState() == ENGINESTATE::wonLevel;
  drive.time = whole.race->TimeElapsed();
  return drive;
}

}  // namespace

TEST(PersonAtTheWheel, ComesThroughWithoutGettingStuck) {
  int respawns = 0;                                    // of all nine drives
  float standing = 0;                                  // s
  for (Hands hands : {Hands::Tap, Hands::Drag, Hands::PressKeys}) for (int framesASecond : {60, 30, 12}) {
    SCOPED_TRACE(testing::Message() << "hands " << int(hands) << ", " << framesASecond << " frames a second");
    const Drive drive = DriveAlong("track_LA_RVR_QRY_redRiver", hands, framesASecond);
    EXPECT_TRUE(drive.wasWon);
    respawns += drive.respawns, standing += drive.standing;
  }
  EXPECT_LE(respawns, 3);
  EXPECT_LT(standing, 14);
}

// Nearly an hour with each kind of steering, on every road that versus races take. Runs only when asked for.
TEST(PersonAtTheWheel, DISABLED_KnowsEveryRoad) {
  std::set<std::string> roads;
  for (Row<DRace> race : Data_Gameplay::VersusRaces().As<DRace>()) if (!race->level.empty()) roads.insert(race->level);
  for (Hands hands : {Hands::Tap, Hands::Drag, Hands::PressKeys}) {
    Drive all;
    for (const std::string& road : roads) {
      const Drive drive = DriveAlong(road, hands, 30);
      std::cout << int(hands) << '\t' << road << '\t' << drive.time << " s\trespawns " << drive.respawns << "\tstanding " << drive.standing << (drive.wasWon ? "" : "\tnot won") << std::endl;
      all.time += drive.time, all.respawns += drive.respawns, all.standing += drive.standing;
    }
    EXPECT_LT(float(all.respawns) / all.time, 1 / 60.f);
    EXPECT_LT(all.standing / all.time, .03f);
  }
}
