#pragma once
#include <deque>
#include <map>
#include "core/Layers.h"
#include "core/splines/SplineTraveller.h"
#include "engine/input/Input.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/window/Screen.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/Avalanche.h"
#include "game/race/setpieces/FormationAttackTargetMarker.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "tests/race/FreeLaneFinder.h"

enum class Hands { Tap, Drag, PressKeys };

// The abilities of a simulated player.
struct Skill {
  float late = .2f;       // reaction time in s
  float slip = .03f;      // maximum steering error in radians; an error lasts about a second
  bool looksOut = false;  // avoids target rings on the road, rocks, traffic and barriers
  bool hunts = false;     // rams targets, and saves boost for them and for the finish
  bool drifts = false;    // steers further into bends than necessary, so that the car keeps drifting
  bool spares = false;    // avoids every scratch: looks far ahead, keeps to a free lane, and brakes if there is none
};
constexpr Skill practised{.looksOut = true, .hunts = true}, clumsy{.late = .35f, .slip = .12f};
constexpr Skill drifting{.looksOut = true, .hunts = true, .drifts = true};
constexpr Skill careful{.late = .25f, .slip = .01f, .spares = true};
constexpr Skill nobody{.late = 1000};  // never acts
inline Skill SkillNamed(const std::string& name) {
  static const std::map<std::string, Skill> all{
      {"practised", practised}, {"drifting", drifting}, {"careful", careful}, {"clumsy", clumsy}, {"nobody", nobody}};
  return all.at(name);
}

// A simulated player who steers by touch or keys, looks about a second ahead along the road, and reacts with a delay.
class SimulatedPlayer {
 public:
  SimulatedPlayer(Hands hands, float frame, Skill skill = {})
      : hands(hands), frame(frame), skill(skill), late(size_t(std::lround(skill.late / frame))) {
    UserSettingsData::SetSteerControls(hands == Hands::Drag ? UserSettingsData::Steering::Drag : UserSettingsData::Steering::Tap);
  }
  ~SimulatedPlayer() { engine::Input::ReleaseAll(); }

  void Act(const KovraEngine::DriftCar& car) {
    seen.push_back(skill.spares ? SafeLane(car) : Turn(car) + Mistake());
    if (seen.size() <= late) return;
    const float turn = skill.spares ? TurnTowards(car, seen.front()) + Mistake() : seen.front();
    seen.pop_front();
    if (hands == Hands::Drag) return Drag(turn);
    const float enough = skill.spares ? .02f : .06f;
    if ((left -= frame) <= 0) Hold(turn > enough ? 1 : turn < -enough ? -1 : 0);
    if (hands != Hands::PressKeys) return;
    if (skill.spares) MindPace(*car.Handling());
    else if (IsCareful()) {
      if (WantsBrake(car, turn)) Press(engine::Key::Down);
    } else if (WantsBoost(car)) Press(engine::Key::Up);
  }
  // Releases the controls.
  void Let() {
    side = 0;
    finger = .5f;
    if (hands == Hands::PressKeys) {
      engine::Input::KeyUp(engine::Key::Left);
      engine::Input::KeyUp(engine::Key::Right);
    } else engine::Input::TouchUp(1);
  }

 private:
  using Vector3 = engine::Vector3;
  // Something to avoid, and the distance in m to keep from it.
  struct Thing {
    Vector3 place;
    float reach;
  };

  // ---- perception

  float Mistake() {  // radians; the player notices an error only after a while
    if ((untilNoticed -= frame) <= 0) {
      untilNoticed = engine::Random::Range(.4f, 1.2f);
      mistake = engine::Random::Range(-skill.slip, skill.slip);
    }
    return mistake;
  }

  float Turn(const KovraEngine::DriftCar& car) {  // radians to the right that the car must still turn
    KovraEngine::AISteering::AheadPointData ahead;
    // s by which the car's sideways movement is extrapolated; m from a target at which the player aims straight at it.
    constexpr float foreseen = .5f, aimsAt = 12;
    const Vector3 velocity = car.Handling()->velocity(), place = car.object->Transform()->Position();
    const float speed = engine::Magnitude(velocity);
    if (!car.Navigator()->TryFindPointAheadOnSteeringPath(12 + speed * .9f, ahead)) return 0;
    target = skill.hunts ? Target(car) : nullptr;
    const auto turnTo = [&](Vector3 way) { return TurnTo(car, way, .25f); };
    if (target)
      if (const Vector3 way = WayToMeet(car, *target); engine::Magnitude(way) < aimsAt) return turnTo(way);
    float to = 0;  // m to the right of the road's middle
    if (KovraEngine::AISteering::AheadPointData there;
        target && car.Navigator()->TryFindPointAheadOnSteeringPath(engine::Distance(engine::PositionOf(*target), place), there))
      to = engine::Clamp(Beside(engine::PositionOf(*target) - there.Position, there.Forward), -8, 8);
    if (skill.looksOut) to = FreeLane(car, speed, to);
    const float own = Beside(place + velocity * foreseen - ahead.NavigatorPositionOnPath, car.GetPlanarTrackForward());
    const bool looksForRamps = skill.looksOut && GameEngine::currentRace->IsModeAirtime();
    if (looksForRamps) to += NextRamp(car, speed * 2.5f) - AsideOfMiddle(car, 12 + speed * .9f);
    const float hurry = target ? 1 : to == 0 && !looksForRamps ? 0 : .4f;
    const Vector3 aim = ahead.Position + engine::Cross(engine::Vector3Up, ahead.Forward) * (to + (to - own) * hurry);
    return turnTo(aim - place) + (skill.drifts ? FurtherIntoBend(car) : 0);
  }

  // Returns the lateral offset of the driving line, in m to the right, at a distance ahead.
  static float AsideOfMiddle(const KovraEngine::DriftCar& car, float distance) {
    KovraEngine::AISteering::AheadPointData there;
    if (!car.Navigator()->TryFindPointAheadOnSteeringPath(distance, there) || !there.NodeA) return 0;
    const NodeWidth road = there.NodeA->width.BetweenLines();
    return -Beside(road.leftDirection * road.left + road.rightDirection * road.right, there.Forward) / 2;
  }

  // Returns the lateral offset of the next ramp in m, or 0. The driving line leads to the side only where there is a ramp.
  static float NextRamp(const KovraEngine::DriftCar& car, float range) {
    constexpr float step = 20, beside = 3;  // m
    for (float distance = 0; distance < range; distance += step)
      if (const float aside = AsideOfMiddle(car, distance); std::abs(aside) > beside) return aside;
    return 0;
  }

  // Returns additional steering while the car drifts too little in a bend.
  static float FurtherIntoBend(const KovraEngine::DriftCar& car) {
    constexpr float slow = 20, ahead = .7f;                // m/s; s
    constexpr float bend = .1f, enough = .3f, more = .3f;  // radians
    const auto turn = [](Vector3 from, Vector3 to) {
      return std::remainder(std::atan2(to.x, to.z) - std::atan2(from.x, from.z), 2 * std::numbers::pi_v<float>);
    };
    const Vector3 way = car.Handling()->velocity();
    const float speed = engine::Magnitude(way);
    KovraEngine::AISteering::AheadPointData there;
    if (speed < slow || !car.Navigator()->TryFindPointAheadOnSteeringPath(speed * ahead, there)) return 0;
    const float left = turn(way, there.Forward), side = left > 0 ? 1.f : -1.f;
    return std::abs(left) > bend && side * turn(way, car.object->Transform()->Forward()) < enough ? side * more : 0;
  }

  // foreseen: s for which the car's current rotation is extrapolated.
  static float TurnTo(const KovraEngine::DriftCar& car, Vector3 way, float foreseen) {
    const Vector3 velocity = car.Handling()->velocity(), nose = car.object->Transform()->Forward();
    const Vector3 heading = engine::Magnitude(velocity) > 5 ? engine::Normalized(velocity) + nose : nose;
    return std::remainder(std::atan2(way.x, way.z) - std::atan2(heading.x, heading.z), 2 * std::numbers::pi_v<float>) -
        foreseen * car.Handling()->carRB->AngularVelocity().y;
  }

  // Returns the lane to follow, in m to the right of the road's centre. Act() delays it, since players react late to other cars,
  // but then steers towards it without delay, since they anticipate bends and the movement of their own car.
  float SafeLane(const KovraEngine::DriftCar& car) {
    if ((untilLook -= frame) <= 0) {
      untilLook = .1f;
      lane = freeWay.Choose(car);
    }
    return lane;
  }
  static float TurnTowards(const KovraEngine::DriftCar& car, float lane) {
    constexpr float ahead = .7f;  // s
    KovraEngine::AISteering::AheadPointData there;
    if (!car.Navigator()->TryFindPointAheadOnSteeringPath(car.Handling()->VelocityMagnitude() * ahead, there)) return 0;
    return TurnTo(car, there.Position + engine::Cross(engine::Vector3Up, there.Forward) * lane - engine::PositionOf(car), .05f);
  }

  // Returns the vector to the place where the car will meet the other one.
  static Vector3 WayToMeet(const KovraEngine::DriftCar& car, const KovraEngine::DriftCar& other) {
    const Vector3 way = engine::PositionOf(other) - engine::PositionOf(car), pace = other.Handling()->velocity();
    const float closing = engine::Dot(car.Handling()->velocity() - pace, engine::Normalized(way));
    return way + pace * std::min(engine::Magnitude(way) / std::max(closing, 1.f), 1.f);
  }

  // Returns how far "way" leads to the right of "forward", in m.
  static float Beside(Vector3 way, Vector3 forward) { return engine::Dot(way, engine::Cross(engine::Vector3Up, forward)); }

  // Returns the nearest target ahead, or null if none is near.
  static engine::Ref<KovraEngine::DriftCar> Target(const KovraEngine::DriftCar& car) {
    engine::Ref<KovraEngine::DriftCar> nearest;
    float least = 45;  // m
    for (const auto& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc()) {
      if (!rival || !rival->isTakedownTarget || rival->IsDead() || !rival->object->IsActive()) continue;
      const Vector3 way = rival->object->Transform()->Position() - car.object->Transform()->Position();
      if (engine::Magnitude(way) < least && engine::Dot(way, car.object->Transform()->Forward()) > 0) {
        nearest = rival;
        least = engine::Magnitude(way);
      }
    }
    return nearest;
  }

  std::vector<Thing> Dangers(const KovraEngine::DriftCar& car, float speed) {
    using namespace KovraEngine;
    std::vector<Thing> all;
    if ((untilLook -= frame) <= 0) {
      untilLook = .1f;
      rings = engine::SceneObject::AllInScenes<Gameplay::FormationAttackTargetMarker>();
      rocks = engine::SceneObject::AllInScenes<AvalancheRock>();
      traffic = engine::SceneObject::AllInScenes<CivilianCar>();
    }
    for (const auto& ring : rings)
      if (ring && ring->object->IsActive() && ring->CurrentState() != Gameplay::FormationAttackTargetMarker::State::Discarded)
        all.push_back({ring->object->Transform()->Position(), ring->DamageRadius});
    const auto meet = [&](Vector3 place) {
      return engine::Clamp(engine::Distance(place, car.object->Transform()->Position()) / std::max(speed, 10.f), 0, 2);
    };
    for (const auto& rock : rocks) {
      if (!rock || !rock->IsTravelling()) continue;
      const auto way = rock->m_SolidRock->Get<Norv::Splines::SplineTraveller>();  // a player can see where the rock rolls
      const float then = way->Time() + meet(engine::PositionOf(*way));
      all.push_back({way->Spline()->GetPoint(std::min(then / way->Duration(), 1.f)), 3});
    }
    for (const auto& other : traffic) {
      if (!other || !other->object->IsActive() || other->IsCrashed()) continue;
      const Vector3 there = other->object->Transform()->Position(), pace = other->RB() ? other->RB()->Velocity() : Vector3(0);
      all.push_back({there + pace * meet(there), 1.5f});
    }
    return all;
  }

  // Returns how soon a barrier blocks the lane: 0 if the lane is free, 1 for a barrier directly ahead.
  static float Barred(const std::vector<KovraEngine::AISteering::AheadPointData>& road, float lane) {
    constexpr float halfCar = 1.2f, low = .5f;  // m
    const auto at = [&](size_t i, float side) {
      return road[i].Position + engine::Cross(engine::Vector3Up, road[i].Forward) * side + engine::Vector3Up * low;
    };
    for (size_t i = 0; i + 1 < road.size(); ++i)
      for (float side : {lane - halfCar, lane + halfCar}) {
        const Vector3 from = at(i, side), way = at(i + 1, side) - from;
        if (engine::Physics::Raycast(from, way, engine::Magnitude(way), LayerMasks::EngineWall))
          return 1 - float(i) / float(road.size());
      }
    return 0;
  }

  // Returns the best lane, in m to the right of the road's centre.
  float FreeLane(const KovraEngine::DriftCar& car, float speed, float wish) {
    constexpr float half = 6, step = 1, carReach = 1.5f;
    std::vector<Thing> beside;  // x: to the right of the line
    for (const Thing& danger : Dangers(car, speed)) {
      const Vector3 way = danger.place - car.object->Transform()->Position();
      const float distance = engine::Dot(way, car.object->Transform()->Forward());
      KovraEngine::AISteering::AheadPointData there;
      if (distance < 3 || distance > 20 + speed * 2 || !car.Navigator()->TryFindPointAheadOnSteeringPath(distance, there)) continue;
      beside.push_back({{Beside(danger.place - there.Position, there.Forward), 0, distance}, danger.reach});
    }
    float best = wish, least = engine::Infinity;
    std::vector<KovraEngine::AISteering::AheadPointData> road;  // the next second or so
    for (float distance = 10; distance < 30 + speed; distance += 20)
      if (!car.Navigator()->TryFindPointAheadOnSteeringPath(distance, road.emplace_back())) road.pop_back();
    if (beside.empty() && Barred(road, wish) == 0) return lane = wish;
    for (float at = -half; at <= half; at += step) {
      float cost = std::abs(at - wish) * (target ? .4f : .05f) + std::abs(at - lane) * .1f;
      cost += 3 * Barred(road, at);
      for (const Thing& danger : beside)
        cost += engine::Clamp(danger.reach + carReach - std::abs(danger.place.x - at), 0, 3) * (danger.place.z < speed ? 2.f : 1.f);
      if (cost < least) {
        best = at;
        least = cost;
      }
    }
    return lane = best;
  }

  bool WantsBoost(const KovraEngine::DriftCar& car) const {
    constexpr float ramming = 22;  // m
    const float meter = car.Handling()->BoostMeter();
    if (car.Handling()->IsBoosting()) return false;
    if (target) return meter > (engine::Distance(engine::PositionOf(*target), engine::PositionOf(car)) < ramming ? .1f : .7f);
    const bool isNearEnd = car.TrackProgressP() > .88f && car.TrackProgressP() < 1;  // above 1 on endless roads
    return meter > .6f || (skill.hunts && isNearEnd && meter > .2f);
  }

  // Controls the speed: brakes if no lane is free, and boosts back to a good speed on an open road, since time is limited, too.
  void MindPace(const KovraEngine::DriftHandling& car) const {
    constexpr float slow = 30, good = 60;  // m/s
    if (freeWay.IsBarred()) {
      if (!car.IsBraking() && car.VelocityMagnitude() > slow) Press(engine::Key::Down);
    } else if (freeWay.IsOpen() && !car.IsBoosting() && car.BoostMeter() > .3f && car.VelocityMagnitude() < good)
      Press(engine::Key::Up);
  }

  // True in races with a damage limit, for players who look out for dangers.
  bool IsCareful() const { return skill.looksOut && GameEngine::currentRace->damageLimit > 0; }
  static bool WantsBrake(const KovraEngine::DriftCar& car, float turn) {
    constexpr float fast = 60;  // m/s
    return !car.Handling()->IsBraking() && car.Handling()->VelocityMagnitude() > fast && std::abs(turn) > .2f;
  }

  // ---- input

  static void Press(engine::Key key) {
    engine::Input::KeyDown(key);
    engine::Input::KeyUp(key);
  }
  static engine::Vector2 At(float x) { return {x * float(engine::Screen::Width()), .3f * float(engine::Screen::Height())}; }
  void Hold(int to) {
    if (to == side) return;
    if (side != 0) Let();
    side = to;  // the direction is then held for at least 0.07 s
    left = .07f;
    if (to == 0) return;
    if (hands == Hands::PressKeys) engine::Input::KeyDown(to > 0 ? engine::Key::Right : engine::Key::Left);
    else engine::Input::TouchDown(1, At(to > 0 ? .8f : .2f));
  }
  void Drag(float turn) {
    if (side == 0) {
      engine::Input::TouchDown(1, At(finger));
      side = 1;
    }
    // At most one screen width per second.
    finger += engine::Clamp(.5f + engine::Clamp(turn * .06f, -.12f, .12f) - finger, -frame, frame);
    engine::Input::TouchMove(1, At(finger));
  }

  Hands hands;
  float frame;  // s
  Skill skill;
  size_t late;  // frames
  std::deque<float> seen;
  std::vector<engine::Ref<KovraEngine::Gameplay::FormationAttackTargetMarker>> rings;
  std::vector<engine::Ref<KovraEngine::AvalancheRock>> rocks;
  std::vector<engine::Ref<KovraEngine::CivilianCar>> traffic;
  float untilLook = 0;                  // s until the next search for these dangers
  float mistake = 0, untilNoticed = 0;  // radians; s
  engine::Ref<KovraEngine::DriftCar> target;
  FreeLaneFinder freeWay;
  float lane = 0;      // chosen lane, in m to the right
  int side = 0;        // held direction: -1 left, 1 right
  float left = 0;      // s for which the direction is still held
  float finger = .5f;  // share of the screen's width
};
