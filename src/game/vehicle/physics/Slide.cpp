#include "game/vehicle/physics/Slide.h"
#include <utility>
#include "core/DzMath.h"
#include "engine/core/Maths.h"

using engine::Clamp, engine::Clamp01;

namespace KovraEngine {

// Degrees, seconds, and how far the wheel is held over, from 0 to 1.
static constexpr struct {
  float begins = .5f, goesOn = .1f, goesDeepest = .9f;  // the wheel
  float fromWhenBraked = 4, slowest = 12, slow = 45;    // the last two in m/s: none at all, and tighter bends
  float thrown = 110, thrownTo = .65f;                  // a second; share of the deepest
  float soon = .65f, slowly = .2f;                      // share of the deepest, from which on it deepens by so much of its pace
  float out = 9, swungAgo = .45f;                       // to the other side

  // How quickly it is caught: times as usual, and until that is reached. Taps on a key, and moments between them, don't end it, once
  // it has lasted; a short one is over at once, so that presses to the left and to the right undo each other
  float eased = .5f, letGo = 1.2f, untilLetGo = .15f;
  float against = 1.5f, tap = .08f, untilAgainst = .06f, lasted = .3f;
  float over = 4, last = 10;  // a second

  float thrownOut = 20, spun = 70;  // it is caught from the first on without being steered, and never from the second on

  float follows = 7;                                      // a second: how closely the car keeps to the depth that is wanted
  float settles = 8, releases = 12, settlesAgainst = 20;  // the same, as it is reached
  float smooth = .05f;                                    // else each change would be felt as a jerk

  // Shares of the turn by which it goes round a bend: partly as the road does, partly the tighter, the deeper it is
  float shallow = .8f, deepest = 1.1f;
  float least = .45f, most = 1.3f, mostThrown = 2.2f;  // of the one that its kind takes by itself, wherever the road goes
  float steeredLittle = .7f, braked = 1.3f, tapped = .8f, released = .8f;
  float meets = .3f;                         // of the angle that is caught: by so much the way turns to the nose
  float turnsOnAfter = .4f;                  // s: who lets go before has only steered a little, and goes straight on
  float deeperOnIce = 12, widerOnIce = .5f;  // share of its turn

  float deep = 35, fills = .25f;                       // of the boost, a second
  float carries = 6;                                   // m/s² onwards, as long as it lasts
  float paysFrom = .15f, paysMost = 12, pushes = .5f;  // m/s
  float full = 6;                                      // m/s, of what it pays: from there on a boost gains all that it can
} tuning;

static constexpr float Rad(float degrees) { return degrees * engine::Deg2Rad; }

static void Ease(float& value, float to, float smooth, float step) { value += (to - value) * (1 - std::exp(-step / smooth)); }

void Slide::Feel(const Driven& car, const SlideCharacter& its, float step) {
  constexpr float fastest = 2.5f, smooth = .04f;  // rad/s: a hit turns it faster; s
  const auto rate = [&](float now, float& before) {
    return Clamp(DzMath::getShortestAngleDiff(now, std::exchange(before, now)) / step, -fastest, fastest);
  };
  Ease(_wayTurns, rate(car.way, _way), smooth, step);
  Ease(_slipTurns, rate(car.slip, _slip), smooth, step);
  _speed = car.speed;
  _leftAgo = car.slip < -Rad(tuning.out) ? 0 : _leftAgo + step;
  _rightAgo = car.slip > Rad(tuning.out) ? 0 : _rightAgo + step;
  _pushFor -= step;
  if (car.isAtWall || car.speed < tuning.slowest) {
    _pushFor = 0;
    return End(false);
  }
  if (car.isInAir) {  // it goes on where it lands
    if (IsOn()) _depth = std::max(car.slip * _side, Rad(tuning.over));
    return;
  }
  const float steered = car.steer > 0 ? 1 : -1, out = car.slip > 0 ? 1 : -1;
  const float from = Rad(car.isBraking ? tuning.fromWhenBraked : its.from);
  if (!IsOn() && std::abs(car.steer) > tuning.begins && car.slip * steered > from) Begin(car, steered);
  // A leap or a hit has thrown it round: it is caught, too.
  if (!IsOn() && std::abs(car.slip) > Rad(tuning.thrownOut) && std::abs(car.slip) < Rad(tuning.spun)) Begin(car, out);
  if (IsOn()) Deepen(car, its, step);
}

// It goes on as the car has begun to turn.
void Slide::Begin(const Driven& car, float side) {
  _side = side;
  _depth = car.slip * side;
  _deepens = std::max(_slipTurns * side, 0.f);
  _turns = std::max(_wayTurns * side, 0.f);
  _isThrown = (side > 0 ? _leftAgo : _rightAgo) < tuning.swungAgo;
  _isThrownRound = _hasLetGoOfBrake = false;
  _wheel = _lasts = _letGoFor = _againstFor = _earned = 0;
}

void Slide::Deepen(const Driven& car, const SlideCharacter& its, float step) {
  const float wheel = Clamp01((car.steer * _side - tuning.goesOn) / (tuning.goesDeepest - tuning.goesOn));
  const float ice = 1 - Clamp01(car.grip), from = Rad(its.from), deepest = Rad(its.deepest + tuning.deeperOnIce * ice);
  const bool isHeld = wheel > 0, isAgainst = car.steer * _side < -tuning.goesOn;
  const bool isOnItsWay = wheel > std::exchange(_wheel, wheel);
  _lasts += step;
  _letGoFor = isHeld ? 0 : _letGoFor + step;
  _againstFor = isAgainst ? _againstFor + step : 0;
  _isThrown |= isHeld && car.isBraking;
  _isThrownRound |= _depth >= tuning.thrownTo * deepest;

  const float released = Clamp01(_letGoFor / tuning.untilLetGo);
  const float countered = Clamp01((_againstFor - tuning.tap * Clamp01(_lasts / tuning.lasted)) / tuning.untilAgainst);
  const float wanted = isHeld ? from + (deepest - from) * wheel : 0;
  float deepens = 0;
  if (_depth < wanted) {
    const float slowly = _depth < tuning.soon * deepest ? 1 : tuning.slowly;
    const float most = _isThrown && !_isThrownRound ? tuning.thrown : its.deepens * slowly;
    deepens = std::min(Rad(most), tuning.settles * (wanted - _depth));
  } else if (!isOnItsWay) {
    const float catches = isHeld ? tuning.eased : isAgainst ? tuning.against * countered : tuning.letGo * released;
    const float settles = isHeld ? tuning.settles : isAgainst ? tuning.settlesAgainst : tuning.releases;
    deepens = -std::min(Rad(its.caught) * catches, settles * (_depth - wanted) + Rad(tuning.last));
  }
  Ease(_deepens, deepens, tuning.smooth, step);
  _depth += _deepens * step;

  const float usual = std::max(_speed, tuning.slow) / its.radius;
  const float most = _isThrown ? tuning.mostThrown : tuning.most;
  const float guided = car.road ? Clamp(*car.road * _side, tuning.least * usual, most * usual) : usual;
  const float own = usual * engine::Lerp(tuning.shallow, tuning.deepest, Clamp01((_depth - from) / (deepest - from)));
  const float bend = engine::Lerp(_isThrown ? std::max(own, guided) : own, guided, car.guided);
  const float turns = isHeld ? bend * engine::Lerp(tuning.steeredLittle, _isThrown && car.isBraking ? tuning.braked : 1.f, wheel)
      : isAgainst
      ? bend * tuning.tapped
      : std::max(bend * tuning.released * (1 - released), -_deepens * tuning.meets) * Clamp01(_lasts / tuning.turnsOnAfter);
  Ease(_turns, turns * (1 - tuning.widerOnIce * ice), tuning.smooth, step);
  const float pays = isHeld && _lasts > tuning.paysFrom ? Clamp01(_depth / Rad(tuning.deep)) : 0;
  _earned += its.pays * pays * step;
  _carries = tuning.carries * pays;
  if (!isHeld && _depth < Rad(tuning.over)) End(true);
}

void Slide::End(bool isClean) {
  if (isClean && _earned > 0) {
    _push = std::min(_earned, tuning.paysMost) / tuning.pushes;
    _pushFor = tuning.pushes;
  }
  _side = _depth = _carries = 0;
}

float Slide::Turn(float steered) const {
  return IsOn() ? _wayTurns + _side * _deepens + tuning.follows * (_side * _depth - _slip) : steered;
}

float Slide::Fills() const { return tuning.fills * Clamp01(_depth / Rad(tuning.deep)); }

float Slide::Exit() const { return (IsOn() ? _letGoFor : _pushFor) > 0 ? Clamp01(_earned / tuning.full) : 0; }

bool Slide::LetsGoOfBrake() { return IsOn() && _isThrown && _isThrownRound && !std::exchange(_hasLetGoOfBrake, true); }

}  // namespace KovraEngine
