#pragma once
#include <optional>

namespace KovraEngine {

// How a kind of car slides. In degrees, or degrees a second, but for the last two.
struct SlideCharacter {
  float from = 13;     // until there the tail only follows the wheel
  float deepest = 36;  // with the wheel held over
  float deepens = 34, caught = 100;
  float radius = 80;  // m, of a bend that it takes by itself with the wheel held over
  float pays = 8;     // m/s that each second of a deep one gives as it ends
};

// A slide of the player's car, as deep as its driver wants. The longer the wheel is held over, the further the tail comes round, soon
// at first and then slowly, so that taps hold its angle; at once for whoever taps the brake, or swings over from the other side. Held
// so, it carries the car round a bend: the tighter, the deeper it is, and only partly as the road goes, so that its driver must begin,
// ease and end it in time. Whoever lets go has soon caught it, goes where the nose points, and is pushed on: the more, the longer and
// deeper it was. DriftHandling feels it in each step, then asks what it does to the car.
class Slide {
 public:
  struct Driven {
    float steer;                // -1 left to 1 right
    float slip, way;            // radians to the right: of the nose, from where the car goes; of that way
    std::optional<float> road;  // rad/s to the right, to go as it does
    float speed, grip;          // m/s; of the ground, 1 on a dry road
    bool isBraking, isInAir, isAtWall;
    float guided;  // share of its turn that goes as the road does; the rest is for its driver to judge
  };
  void Feel(const Driven& car, const SlideCharacter& its, float step);
  void Forget() { *this = {}; }

  bool IsOn() const { return _side != 0; }
  float Turn(float steered) const;                                // rad/s to the right, of a car that would else turn as steered
  float Grip() const { return _turns * _speed; }                  // m/s² to the side
  float Push() const { return _pushFor > 0 ? _push : _carries; }  // m/s² onwards
  float Fills() const;                                            // of the boost, a second
  float Exit() const;  // 0 to 1, as it ends and a moment later: how much a boost gains that is lit now
  bool IsThrown() const { return IsOn() && _isThrown && !_hasLetGoOfBrake; }  // its brake only turns it
  bool LetsGoOfBrake();  // once in each slide: a tap throws the tail round, a second one slows the car down

 private:
  void Begin(const Driven& car, float side);
  void Deepen(const Driven& car, const SlideCharacter& its, float step);
  void End(bool isClean);

  float _speed = 0, _slip = 0, _way = 0;  // of the car, as last felt
  float _wayTurns = 0, _slipTurns = 0;    // rad/s to the right
  float _leftAgo = 9, _rightAgo = 9;      // s since its tail was out there

  float _side = 0;                                   // -1 left, 1 right, 0: it doesn't slide
  float _depth = 0, _deepens = 0, _turns = 0;        // radians; rad/s, of the way as well
  float _wheel = 0;                                  // how far it is held over, from 0 to 1
  float _lasts = 0, _letGoFor = 0, _againstFor = 0;  // s
  bool _isThrown = false, _isThrownRound = false, _hasLetGoOfBrake = false;
  float _earned = 0, _push = 0, _pushFor = 0, _carries = 0;  // m/s; m/s²; s
};

}  // namespace KovraEngine
