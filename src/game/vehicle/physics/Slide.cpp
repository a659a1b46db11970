#include "game/vehicle/physics/Slide.h"
#include <utility>
#include "core/DzMath.h"
#include "engine/core/Maths.h"

using engine::Clamp, engine::Clamp01;

namespace KovraEngine {

// Degrees, seconds, and how far the wheel is held over, from 0 to 1.
static constexpr struct {
  float begins = .5f, goesOn = .1f, goesDeepest = .9f;  // the wheel
  float fromWhenBraked = 4, slowest = 12;               // m/s
  float thrown = 130, thrownTo = .65f;                  // a second; share of the deepest
  float swung = 9, swungAgo = .45f;                     // to the other side

  // Times as quickly caught. So it outlasts the moment between two taps of a key
  float countersteered = 1.5f, eased = .5f, untilLetGo = .32f;
  float over = 4;

  float thrownOut = 20, spun = 70;  // it is caught from the first on without being steered, and never from the second on

  float follows = 7;                         // a second: how closely the car keeps to the depth that is wanted
  float leastTurn = .7f, catchTurn = .5f;    // of what it does with the wheel held over; of full lock, as it is caught
  float deeperOnIce = 12, widerOnIce = .5f;  // share of its turn

  float deep = 35, fills = .25f;                      // of the boost, a second
  float paysFrom = .35f, paysMost = 5, pushes = .5f;  // m/s
} tuning;

static constexpr float Rad(float degrees) { return degrees * engine::Deg2Rad; }

void Slide::Feel(const Driven& car, const SlideCharacter& its, float step) {
  constexpr float fastest = 2.5f, smooth = .04f;  // rad/s: a hit turns it faster; s
  const float turned = DzMath::getShortestAngleDiff(car.way, std::exchange(_way, car.way)) / step;
  _wayTurns += (Clamp(turned, -fastest, fastest) - _wayTurns) * (1 - std::exp(-step / smooth));
  _speed = car.speed;
  _slip = car.slip;
  _leftAgo = car.slip < -Rad(tuning.swung) ? 0 : _leftAgo + step;
  _rightAgo = car.slip > Rad(tuning.swung) ? 0 : _rightAgo + step;
  _pushFor -= step;
  if (car.isAtWall || car.speed < tuning.slowest) {
    _pushFor = 0;
    return End(false);
  }
  if (car.isInAir) {  // it goes on where it lands
    if (IsOn()) _depth = std::max(car.slip * _side, Rad(tuning.over));
    return;
  }
  const float steered = car.steer > 0 ? 1 : -1, out = car.slip > 0 ? 1 : -1,
              from = Rad(car.isBraking ? tuning.fromWhenBraked : its.from);
  if (!IsOn() && std::abs(car.steer) > tuning.begins && car.slip * steered > from) Begin(car, steered);
  // A leap or a hit has thrown it round: it is caught, too.
  if (!IsOn() && std::abs(car.slip) > Rad(tuning.thrownOut) && std::abs(car.slip) < Rad(tuning.spun)) Begin(car, out);
  if (IsOn()) Deepen(car, its, step);
}

void Slide::Begin(const Driven& car, float side) {
  _side = side;
  _depth = car.slip * side;
  _isThrown = (side > 0 ? _leftAgo : _rightAgo) < tuning.swungAgo;
  _isThrownRound = _hasLetGoOfBrake = false;
  _lasts = _letGoFor = _earned = 0;
}

void Slide::Deepen(const Driven& car, const SlideCharacter& its, float step) {
  const float wheel = Clamp01((car.steer * _side - tuning.goesOn) / (tuning.goesDeepest - tuning.goesOn));
  const float ice = 1 - Clamp01(car.grip), from = Rad(its.from), deepest = Rad(its.deepest + tuning.deeperOnIce * ice);
  const bool isHeld = wheel > 0;
  _lasts += step;
  _letGoFor = isHeld ? 0 : _letGoFor + step;
  _isThrown |= isHeld && car.isBraking;
  _isThrownRound |= _depth >= tuning.thrownTo * deepest;

  const float wanted = isHeld ? from + (deepest - from) * wheel : 0, before = _depth;
  if (_depth < wanted) {
    _depth = std::min(_depth + Rad(_isThrown && !_isThrownRound ? tuning.thrown : its.deepens) * step, wanted);
  } else {
    const float catches = isHeld             ? tuning.eased
        : car.steer * _side < -tuning.goesOn ? tuning.countersteered
                                             : Clamp01(_letGoFor / tuning.untilLetGo);
    _depth = std::max(_depth - Rad(its.caught) * catches * step, wanted);
  }
  _deepens = (_depth - before) / step;

  const float held = its.turns * engine::Lerp(tuning.leastTurn, 1.f, wheel) * (1 - tuning.widerOnIce * ice);
  _mostTurn = _fullLock * (isHeld ? held : tuning.catchTurn);
  if (isHeld && _lasts > tuning.paysFrom) _earned += its.pays * Clamp01(_depth / Rad(tuning.deep)) * step;
  if (_depth < Rad(tuning.over)) End(true);
}

void Slide::End(bool isClean) {
  if (isClean && _earned > 0) {
    _push = std::min(_earned, tuning.paysMost) / tuning.pushes;
    _pushFor = tuning.pushes;
  }
  _side = _depth = 0;
}

float Slide::Turn(float steered, float fullLock) {
  _fullLock = fullLock;
  return IsOn() ? _wayTurns + _side * _deepens + tuning.follows * (_side * _depth - _slip) : steered;
}

float Slide::Fills() const { return tuning.fills * Clamp01(_depth / Rad(tuning.deep)); }

bool Slide::LetsGoOfBrake() { return IsOn() && _isThrown && _isThrownRound && !std::exchange(_hasLetGoOfBrake, true); }

}  // namespace KovraEngine
