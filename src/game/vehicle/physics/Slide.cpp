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

  // Times as quickly as it is caught: when let go or eased, and steered against. Taps against it only shape it; but a short one is
  // over at once, so that presses to the left and to the right undo each other
  float letGo = .35f, against = 1.5f, untilAgainst = .12f, lasted = .3f;
  float over = 1.5f, last = 10;     // a second
  float thrownOut = 20, spun = 70;  // it is caught from the first on without being steered, and never from the second on

  float follows = 7;                       // a second: how closely the car keeps to the depth that is wanted
  float settles = 8, settlesAgainst = 20;  // the same, as it is reached
  float smooth = .05f;                     // else each change would be felt as a jerk

  // Shares of the turn by which it goes round a bend: partly as the road does, partly the tighter, the deeper it is
  float shallow = .8f, deepest = 1.1f;
  float least = .45f, most = 1.3f, mostThrown = 2.2f;  // of the one that its kind takes by itself, wherever the road goes
  float steeredLittle = .7f, braked = 1.3f;
  float byItself = 1.6f;                     // let go, at most, when it is deepest: then it runs wide
  float deeperOnIce = 12, widerOnIce = .5f;  // share of its turn

  float deep = 35, fills = .25f;  // of the boost, a second

  // It pays at good angles: shares of the way to the deepest, beyond the second of which it costs. All that it can only after a while
  float paysFrom = .3f, paysUntil = .8f, steadyAfter = 1.5f, spoiltAfter = .4f;
  float carries = 1;                  // m/s² onwards, as long as it lasts
  float paysMost = 14, pushes = .5f;  // m/s
} tuning;

static constexpr float Rad(float degrees) { return degrees * engine::Deg2Rad; }

static float IceIn(const Slide::Driven& car) { return 1 - Clamp01(car.grip); }
static float Deepest(const Slide::Driven& car, const SlideCharacter& its) {
  return Rad(its.deepest + tuning.deeperOnIce * IceIn(car));
}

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
    return End();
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
  if (!IsOn()) return;
  Deepen(car, its, step);
  GoRound(car, its, step);
  Earn(its, step);
  if (_wheel > 0 || _depth > Rad(its.from)) return;
  PayOut();
  if (_depth < Rad(tuning.over)) End();
}

// It goes on as the car has begun to turn.
void Slide::Begin(const Driven& car, float side) {
  _side = side;
  _depth = car.slip * side;
  _deepens = std::max(_slipTurns * side, 0.f);
  _turns = std::max(_wayTurns * side, 0.f);
  _isThrown = (side > 0 ? _leftAgo : _rightAgo) < tuning.swungAgo;
  _isThrownRound = _hasLetGoOfBrake = false;
  _wheel = _lasts = _againstFor = _countered = _steady = _earned = 0;
}

void Slide::Deepen(const Driven& car, const SlideCharacter& its, float step) {
  const float wheel = Clamp01((car.steer * _side - tuning.goesOn) / (tuning.goesDeepest - tuning.goesOn));
  const float from = Rad(its.from), deepest = Deepest(car, its);
  const bool isOnItsWay = wheel > std::exchange(_wheel, wheel);
  _lasts += step;
  _againstFor = car.steer * _side < -tuning.goesOn ? _againstFor + step : 0;
  const float against = Clamp01(_againstFor / (tuning.untilAgainst * Clamp01(_lasts / tuning.lasted)));
  _countered = against * against;
  _isThrown |= wheel > 0 && car.isBraking;
  _isThrownRound |= _depth >= tuning.thrownTo * deepest;

  const float wanted = wheel > 0 ? from + (deepest - from) * wheel : 0;
  float deepens = 0;
  if (_depth < wanted) {
    const float slowly = _depth < tuning.soon * deepest ? 1 : tuning.slowly;
    const float most = _isThrown && !_isThrownRound ? tuning.thrown : its.deepens * slowly;
    deepens = std::min(Rad(most), tuning.settles * (wanted - _depth));
  } else if (!isOnItsWay) {
    const float closes = its.caught * engine::Lerp(tuning.letGo, tuning.against, _countered);
    const float settles = engine::Lerp(tuning.settles, tuning.settlesAgainst, _countered);
    deepens = -std::min(Rad(closes), settles * (_depth - wanted) + Rad(tuning.last));
  }
  Ease(_deepens, deepens, tuning.smooth, step);
  _depth += _deepens * step;
}

// Steered, it goes round partly as the road does, and partly as deep as it is. Let go, it follows the road as far as its angle takes it.
void Slide::GoRound(const Driven& car, const SlideCharacter& its, float step) {
  const float from = Rad(its.from), deepest = Deepest(car, its), usual = std::max(_speed, tuning.slow) / its.radius;
  float turns = 0;
  if (_wheel > 0) {
    const float most = _isThrown ? tuning.mostThrown : tuning.most;
    const float guided = car.road ? Clamp(*car.road * _side, tuning.least * usual, most * usual) : usual;
    const float own = usual * engine::Lerp(tuning.shallow, tuning.deepest, Clamp01((_depth - from) / (deepest - from)));
    turns = engine::Lerp(_isThrown ? std::max(own, guided) : own, guided, car.guided) *
        engine::Lerp(tuning.steeredLittle, _isThrown && car.isBraking ? tuning.braked : 1.f, _wheel);
  } else turns = Clamp(car.road.value_or(0) * _side, 0, usual * tuning.byItself * _depth / deepest) * (1 - _countered);
  Ease(_turns, turns * (1 - tuning.widerOnIce * IceIn(car)), tuning.smooth, step);
}

void Slide::Earn(const SlideCharacter& its, float step) {
  const float deep = (_depth - Rad(its.from)) / Rad(its.deepest - its.from);
  const float good = Clamp01(deep / tuning.paysFrom) - 2 * Clamp01((deep - tuning.paysUntil) / (1 - tuning.paysUntil));
  _steady = Clamp01(_steady + (good > .5f ? step / tuning.steadyAfter : -step / tuning.spoiltAfter));
  _earned = std::min(_earned + its.pays * std::max(good, 0.f) * _steady * step, tuning.paysMost);
  _carries = tuning.carries * good;
}

void Slide::PayOut() {
  if (_earned <= 0) return;
  _push = std::exchange(_earned, 0) / tuning.pushes;
  _pushFor = tuning.pushes;
}

void Slide::End() { _side = _depth = _carries = _earned = 0; }

float Slide::Turn(float steered) const {
  return IsOn() ? _wayTurns + _side * _deepens + tuning.follows * (_side * _depth - _slip) : steered;
}

float Slide::Fills() const { return tuning.fills * Clamp01(_depth / Rad(tuning.deep)); }

float Slide::Pays() const {
  const float pays = _pushFor > 0 ? _push * tuning.pushes : _wheel > 0 ? 0 : _earned;
  return pays / tuning.paysMost;
}

float Slide::Paid() const { return _pushFor == tuning.pushes ? Pays() : 0; }

bool Slide::LetsGoOfBrake() { return IsOn() && _isThrown && _isThrownRound && !std::exchange(_hasLetGoOfBrake, true); }

}  // namespace KovraEngine
