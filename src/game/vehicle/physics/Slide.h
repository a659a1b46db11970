#pragma once
#include <optional>

namespace KovraEngine {

// How a kind of car slides. In degrees, or degrees a second, unless told otherwise.
struct SlideCharacter {
  float from = 13;     // until there the tail only follows the wheel
  float deepest = 36;  // with the wheel held over
  float deepens = 34, caught = 100;
  float gathers = .05f;                     // s until its tail has gathered way
  float holds = 100;                        // m/s² across the road: what it turns beyond that costs speed, and it runs wide
  float scrubs = .5f, scrubsThrown = .15f;  // share of that speed, the second in a slide that it is thrown into
  float pays = 9;                           // m/s that each second at a good angle gives as it ends
};

// A slide of the player's car: one for each bend. Held over, the wheel brings the tail round, soon at first and then slowly; at once for
// whoever taps the brake, or swings over from the other side. Let go, it lives on as long as the road bends, a little wide of it; taps
// into the bend and against it shape its angle and its line. Tyres hold only so much: a tight bend takes a slower car, or one thrown
// into it. Held at a good angle a slide earns speed, the more the longer, which pushes the car on as its nose comes straight.
// DriftHandling feels it in each step, then asks what it does to the car.
class Slide {
 public:
  struct Driven {
    float steer;                // -1 left to 1 right
    float slip, way;            // radians to the right: of the nose, from where the car goes; of that way
    std::optional<float> road;  // rad/s to the right, to go as it does
    float bends;                // the same, of a car that does
    float speed, grip;          // m/s; of the ground, 1 on a dry road
    bool isBraking, isInAir, isAtWall;
    float guided;               // share of its turn that goes as the road does; the rest is for its driver to judge
    float roomLeft, roomRight;  // m to the road's edges, from where it will soon be
  };
  void Feel(const Driven& car, const SlideCharacter& its, float step);
  void Forget() { *this = {}; }

  bool IsOn() const { return _side != 0; }
  float Deep() const { return _deep; }            // 0 to 1: as far as it goes with this kind of car
  float Turn(float steered) const;                // rad/s to the right, of a car that would else turn as steered
  float Grip() const { return _turns * _speed; }  // m/s² to the side
  float Scrubs() const { return _scrubs; }        // m/s² that it takes, where the car shall turn harder than it can
  float Fills() const;                            // the boost, a second, as StatsTracking.tsv counts
  float Earned() const;                           // 0 to 1: what it will pay, of the most that one can
  float Paid() const { return _paid; }            // 0 to 1: what it has earned, in the step in which that begins to push
  float Owed() const;                             // 0 to 1: what has been paid, and still pushes
  float Push(float step);                         // m/s² onwards; it takes them from what is owed

 private:
  void Begin(const Driven& car, float side);
  void Deepen(const Driven& car, const SlideCharacter& its, float step);
  bool LivesOn(const Driven& car) const;
  void GoRound(const Driven& car, const SlideCharacter& its, float step);
  float KeptOnRoad(const Driven& car, float turns, float road, float most) const;  // rad/s to its side
  void Earn(const SlideCharacter& its, float step);
  float Worth() const;  // times what one gives that wasn't thrown
  void PayOut();
  void End();

  float _speed = 0, _slip = 0, _way = 0;  // of the car, as last felt
  float _wayTurns = 0, _slipTurns = 0;    // rad/s to the right
  float _leftAgo = 9, _rightAgo = 9;      // s since its tail was out there

  float _side = 0;                             // -1 left, 1 right, 0: it doesn't slide
  float _depth = 0, _deepens = 0, _turns = 0;  // radians; rad/s, of the way as well
  float _deep = 0;
  float _wheel = 0;                   // how far it is held over, from 0 to 1
  float _lasts = 0, _againstFor = 0;  // s
  float _countered = 0;               // 0 to 1: how hard its driver ends it
  bool _isThrown = false;
  float _scrubs = 0;               // m/s²
  float _steady = 0, _earned = 0;  // 0 to 1: it has long been at a good angle; m/s
  float _owed = 0, _paid = 0;      // m/s that it still pushes; see Paid
};

}  // namespace KovraEngine
