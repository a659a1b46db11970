#include "game/vehicle/physics/Slide.h"
#include <utility>
#include "core/DzMath.h"
#include "engine/core/Maths.h"

using engine::Clamp, engine::Clamp01;

namespace KovraEngine {

// Degrees, seconds, and how far the wheel is held over, from 0 to 1.
static constexpr struct {
  float begins = .5f, goesOn = .1f, goesDeepest = .9f;  // the wheel
  float fromWhenBraked = 4, slowest = 12;               // the last in m/s
  float thrown = 110, thrownTo = .65f;                  // a second; share of the deepest
  float soon = .65f, slowly = .2f;                      // share of the deepest, from which on it deepens by so much of its pace
  float withWay = .6f;                                  // share of its usual turn: where it goes more straight on, it deepens less
  float out = 9, swungAgo = .45f, swungInto = .3f;      // to the other side, into a bend there; the last in rad/s

  // Where the road bends on, it keeps this share of the way to the deepest, also when it is steered against, unless that lasts
  float keeps = .45f, bends = .15f, endsAfter = .4f;  // the second in rad/s

  // Times as quickly as it is caught. But a short one is over at once, so that presses to the left and to the right undo each other
  float letGoAtOnce = 1.5f, isLong = .8f, letGo = .35f, against = 1.5f, untilAgainst = .12f, lasted = .4f;
  float over = 1.5f, overAgainst = 7, last = 10;  // the last a second
  float thrownOut = 20, spun = 70;  // it is caught from the first on without being steered, and never from the second on

  float follows = 10;   // a second: how closely the car keeps to the depth that is wanted
  float settles = 8;    // the same, as it is reached
  float smooth = .05f;  // else each change would be felt as a jerk

  // Shares of what its tyres hold across the road. It goes round partly as the road does, partly the tighter, the deeper it is
  float slow = 45, calm = 90;  // m/s: it takes no tighter bends below the first, nor below the second unless the road has them
  float shallow = .7f, deepest = 1.1f, least = .4f, most = 2.2f;
  float holds = 1.05f, holdsThrown = 2;
  float byItself = .8f, widens = .8f;  // let go, and steered against: of the road's turn
  float steers = 6, steersFor = .15f;  // a second; s: let go by then, it has only been steered, and goes on towards its nose
  float narrow = 1.5f, wide = 6, clears = .35f;  // m to an edge, between which it gets clear of it; share of the road's turn
  float isBend = .4f;                        // rad/s. On a straight road it may be steered nearer to an edge, and then turns back:
  float nearer = 2.75f, turnsBack = .2f;     // m, rad/s …
  float turnsBackBeyond = .1f;               // … and more for each m that it would soon be off the road
  float deeperOnIce = 12, widerOnIce = .5f;  // share of its turn

  // Whoever comes too fast into a bend, and holds the wheel over, still gets round by its outer edge: sideways, and much slower
  float fast = 75, tooFast = 90;                       // m/s, between which that sets in
  float saves = 1.5f, scrubsToSave = .7f;              // times what its tyres hold; see SlideCharacter
  float scrubsLittle = 5, scrubsHard = 25, tail = 10;  // m/s²; degrees that its tail then comes further round

  // The boost, a second, as StatsTracking.tsv counts: the longer it lasts and the deeper it is, the more. Short ones fill little.
  float fills = 1500, fillsAfter = .2f, fillsFullyAfter = 1.8f, fillsFullyFrom = .7f;

  // It pays at good angles: shares of the way to the deepest, beyond the last of which it pays less: whoever just holds the key over
  // gets something, whoever shapes the slide more. All that it can only after a while
  float paysFrom = .15f, paysWell = .4f, paysUntil = .8f, lessAtDeepest = .72f, steadyAfter = 1, spoiltAfter = .4f;
  float paysMost = 34, pushes = 32;  // m/s; m/s²

  // All that it gives counts so many times for whoever throws it in, the most where the road turns so fast that no other gets round
  float thrownIn = 1.5f, roundHairpin = 3, tight = 1.1f, tightest = 1.7f;  // the last two in rad/s
} tuning;

static constexpr float Rad(float degrees) { return degrees * engine::Deg2Rad; }

static float IceIn(const Slide::Driven& car) { return 1 - Clamp01(car.grip); }
static float Deepest(const Slide::Driven& car, const SlideCharacter& its) {
  return Rad(its.deepest + tuning.deeperOnIce * IceIn(car));
}

// rad/s by which its tyres turn it, no more than where it is so fast
static float Holds(const Slide::Driven& car, const SlideCharacter& its, float speed) {
  return its.holds * (1 - tuning.widerOnIce * IceIn(car)) / std::max(car.speed, speed);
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
  _paid = 0;
  if (car.isAtWall || car.speed < tuning.slowest) {
    _owed = 0;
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
  if (_depth < Rad(engine::Lerp(tuning.over, tuning.overAgainst, _countered))) End();
}

// It goes on as the car has begun to turn.
void Slide::Begin(const Driven& car, float side) {
  _side = side;
  _depth = car.slip * side;
  _deepens = std::max(_slipTurns * side, 0.f);
  _turns = std::max(_wayTurns * side, 0.f);
  _isThrown = (side > 0 ? _leftAgo : _rightAgo) < tuning.swungAgo && (!car.road || car.bends * side > tuning.swungInto);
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

  const bool livesOn = LivesOn(car);
  const auto share = [&](float of) { return from + (deepest - from) * of; };
  const float hard = Clamp01((_scrubs - tuning.scrubsLittle) / (tuning.scrubsHard - tuning.scrubsLittle));
  const float tail = _isThrown ? 0 : Rad(tuning.tail) * hard;
  const float wanted = wheel > 0 ? share(wheel) + tail : livesOn ? std::min(_depth, share(tuning.keeps)) : 0;
  float deepens = 0;
  if (_depth < wanted) {
    const float slowly = _depth < tuning.soon * deepest ? 1 : tuning.slowly;
    const float most = _isThrown && _depth < tuning.thrownTo * deepest ? tuning.thrown : its.deepens * slowly;
    const float turns = _isThrown ? 1 : Clamp01(_turns / (tuning.withWay * Holds(car, its, tuning.calm)));
    deepens = turns * std::min(Rad(most), tuning.settles * (wanted - _depth));
  } else if (!isOnItsWay) {
    const float letGo = engine::Lerp(tuning.letGoAtOnce, tuning.letGo, Clamp01(_lasts / tuning.isLong));
    const float closes = its.caught * (livesOn ? tuning.letGo : engine::Lerp(letGo, tuning.against, _countered));
    deepens = -std::min(Rad(closes), tuning.settles * (_depth - wanted) + Rad(tuning.last));
  }
  Ease(_deepens, deepens, deepens > _deepens && !_isThrown ? its.gathers : tuning.smooth, step);
  _depth += _deepens * step;
  _deep = Clamp01(_depth / deepest);
}

bool Slide::LivesOn(const Driven& car) const {
  return car.road.value_or(0) * _side > tuning.bends && _againstFor < tuning.endsAfter;
}

// 0 to 1
static float NearEdge(float room) { return 1 - Clamp01((room - tuning.narrow) / (tuning.wide - tuning.narrow)); }

// Whoever just holds the key over gets round as well, where the tyres can: near an edge of the road the car goes as that does, and a
// little away from it. Nobody is kept on it who steers out of its bend.
float Slide::KeptOnRoad(const Driven& car, float turns, float road, float most) const {
  const float bends = std::max(road, 0.f), straight = 1 - Clamp01(car.bends * _side / tuning.isBend);
  const float room = (_side > 0 ? car.roomRight : car.roomLeft) + tuning.nearer * straight, inside = NearEdge(room);
  const float outside = NearEdge(_side > 0 ? car.roomLeft : car.roomRight);
  const float back = tuning.turnsBack + tuning.turnsBackBeyond * std::max(-room, 0.f);
  const float wider = bends * (1 - tuning.clears * inside) - back * straight * inside;
  const float tighter = std::min(bends * (1 + tuning.clears * outside), most);
  const float against = Clamp01(-car.bends * _side / tuning.isBend);
  turns = engine::Lerp(turns, std::min(turns, wider), Clamp01(2 * inside) * (1 - against));
  return engine::Lerp(turns, std::max(turns, tighter), Clamp01(2 * outside) * (1 - _countered));
}

// Its tyres hold only so much across the road: the faster it is, the wider the bend that it takes.
void Slide::GoRound(const Driven& car, const SlideCharacter& its, float step) {
  const float from = Rad(its.from), deepest = Deepest(car, its);
  const float most = Holds(car, its, tuning.slow), usual = Holds(car, its, tuning.calm);
  const float road = car.road ? *car.road * _side : _wheel > 0 ? usual : 0;
  float wanted = 0;
  if (_wheel > 0) {
    const float own = usual * engine::Lerp(tuning.shallow, tuning.deepest, Clamp01((_depth - from) / (deepest - from)));
    const float guided = Clamp(road, tuning.least * usual, tuning.most * most);
    wanted = engine::Lerp(_isThrown ? std::max(own, guided) : own, guided, car.guided);
  } else {
    const float towardsNose = tuning.steers * (1 - car.guided) * _depth * Clamp01(1 - _lasts / tuning.steersFor);
    wanted = (Clamp(road * tuning.byItself, 0, most) + towardsNose) * (1 - _countered * (LivesOn(car) ? tuning.widens : 1.f));
  }
  const float tooFast = _isThrown ? 0 : Clamp01((_speed - tuning.fast) / (tuning.tooFast - tuning.fast));
  const float saved = _wheel * tooFast * Clamp01(2 * NearEdge(_side > 0 ? car.roomLeft : car.roomRight));
  const float saves = engine::Lerp(1.f, tuning.saves, saved);
  wanted = KeptOnRoad(car, wanted, road, most * saves);
  const float scrubs = _isThrown ? its.scrubsThrown : its.scrubs;
  _scrubs = engine::Lerp(scrubs, std::max(scrubs, tuning.scrubsToSave), saved) * std::max(wanted - most, 0.f) * _speed;
  Ease(_turns, std::min(wanted, most * std::max(_isThrown ? tuning.holdsThrown : tuning.holds, saves)), tuning.smooth, step);
}

void Slide::Earn(const SlideCharacter& its, float step) {
  const float deep = (_depth - Rad(its.from)) / Rad(its.deepest - its.from);
  const float good = Clamp01((deep - tuning.paysFrom) / (tuning.paysWell - tuning.paysFrom)) -
      tuning.lessAtDeepest * Clamp01((deep - tuning.paysUntil) / (1 - tuning.paysUntil));
  _steady = Clamp01(_steady + (good > .25f ? step / tuning.steadyAfter : -step / tuning.spoiltAfter));
  _earned = std::min(_earned + Worth() * its.pays * good * _steady * step, tuning.paysMost);
}

float Slide::Worth() const {
  const float tight = Clamp01((_turns - tuning.tight) / (tuning.tightest - tuning.tight));
  return _isThrown ? engine::Lerp(tuning.thrownIn, tuning.roundHairpin, tight) : 1;
}

void Slide::PayOut() {
  if (_earned <= 0) return;
  _owed = std::min(_owed + _earned, tuning.paysMost);
  _paid = std::exchange(_earned, 0) / tuning.paysMost;
}

void Slide::End() { _side = _depth = _deep = _scrubs = _earned = 0; }

float Slide::Turn(float steered) const {
  return IsOn() ? _wayTurns + _side * _deepens + tuning.follows * (_side * _depth - _slip) : steered;
}

float Slide::Fills() const {
  const float lasting = Clamp01((_lasts - tuning.fillsAfter) / (tuning.fillsFullyAfter - tuning.fillsAfter));
  return Worth() * tuning.fills * lasting * Clamp01(_deep / tuning.fillsFullyFrom);
}

float Slide::Earned() const { return _earned / tuning.paysMost; }

float Slide::Owed() const { return _owed / tuning.paysMost; }

float Slide::Push(float step) {
  const float push = std::min(tuning.pushes, _owed / step);
  _owed -= push * step;
  return push;
}

}  // namespace KovraEngine
