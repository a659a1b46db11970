/*
 * Defines what is told of a takedown and of a single hit, and the component that owns one event
 * for each. A listener adds itself to the event it needs and gets the payload by const reference,
 * so it can read cars, cash and flags but not alter them for the next listener.
 */
#pragma once
#include "engine/core/Event.h"
#include "engine/core/NotBuilt.h"
#include "engine/core/Scene.h"

namespace KovraEngine { class DriftCar; }

// One takedown, as it is told.
struct TakedownEvent {
  engine::Ref<KovraEngine::DriftCar> SourceCar, TargetCar;
  bool SelfInflicted = false, PlaySequence = false;
  int TotalCash = 0;
};
// Unlike TakedownEvent this names no source car, so a listener learns who was hit and how hard,
// but not by whom.
struct DamageInflictedEvent {
  float damageValue = 0;
  engine::Ref<KovraEngine::DriftCar> TargetCar;
};

// Scores takedowns and tells of them.
class TakedownEventManager : public engine::Component {
 public:
  engine::Event<const TakedownEvent&> OnTakedown;
  engine::Event<const DamageInflictedEvent&> OnDamageInflicted;
  void Update() { engine::NotBuilt("TakedownEventManager::Update"); }
  void Reset(engine::Ref<KovraEngine::DriftCar>) { engine::NotBuilt("TakedownEventManager::Reset"); }
  void RegisterTakedown(engine::Ref<KovraEngine::DriftCar>, engine::Ref<KovraEngine::DriftCar>, bool) { engine::NotBuilt("TakedownEventManager::RegisterTakedown"); }
  void RegisterDamageInflicted(float, engine::Ref<KovraEngine::DriftCar>) { engine::NotBuilt("TakedownEventManager::RegisterDamageInflicted"); }
};
