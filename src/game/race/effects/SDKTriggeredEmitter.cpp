#include "game/race/effects/SDKTriggeredEmitter.h"
#include "core/LooksRandom.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/RigidBody.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/SmashableObject.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, engine::SceneObject, engine::Vector3;

REGISTER(SDKTriggeredEmitter);

void SDKTriggeredEmitter::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(flipGateDirection);
  FIELD(triggerOnceOnly);
  OPTIONAL(driver);
  FIELD(particleSystemTemplates);
  FIELD(rigidBodyTemplates);
  FIELD(emitCount);
  FIELD(numTemplatesToLaunch);
  FIELD(emitRadius);
  FIELD(directionalRandom);
  FIELD(rbLaunchForceBase);
  FIELD(rbLaunchForceRandom);
  OPTIONAL(emitTransform);
  CALL(Emit);
}

void SDKTriggeredEmitter::EachFrame() {
  if (_hasTriggeded && triggerOnceOnly) return;
  if (!driver && GameEngine::PlayerCar()) driver = GameEngine::PlayerCar()->object->Transform();
  if (!driver) return;
  const engine::Transform& gate = *object->Transform();
  const float beyond = engine::Dot(driver->Position() - gate.Position(), gate.Forward());
  const bool isThrough = flipGateDirection ? beyond < 0 : beyond > 0;
  if (!isThrough) _hasSeenDriverBefore = true;
  else if (_hasSeenDriverBefore) {  // a track piece is created first and moved to its place later
    _hasTriggeded = true;
    Emit();
  }
}

static Ref<SceneObject> AnyOf(const std::vector<Ref<SceneObject>>& templates, engine::RandomGenerator& random) {
  return templates.empty() ? nullptr : templates[size_t(random.Range(0, int(templates.size())))];
}

void SDKTriggeredEmitter::Emit() {
  engine::Transform& place = emitTransform ? *emitTransform : *object->Transform();
  if (emitCount > 0) EmitParticles(place);
  for (int i = 0; i < numTemplatesToLaunch; ++i) Launch(place);
}

void SDKTriggeredEmitter::EmitParticles(engine::Transform& place) {
  if (!_particleSystem)
    if (const Ref<SceneObject> prefab = AnyOf(particleSystemTemplates, LooksRandom()))
      _particleSystem = prefab->Copy(place.object)->Get<engine::ParticleSystem>();
  if (_particleSystem) _particleSystem->Emit(emitCount);
  else engine::LogInfo("### can't emit, _particleSystem is null");
}

// Launched objects can hit cars. Their flight therefore uses the race's own random numbers, so that races stay reproducible.
void SDKTriggeredEmitter::Launch(const engine::Transform& place) {
  constexpr float mass = .05f, awake = 10;  // t; s
  engine::RandomGenerator& random = engine::Random::Shared();
  const auto either = [&] { return random.Value() - .5f; };
  const auto speed = [&] { return rbLaunchForceBase + random.Value() * rbLaunchForceRandom; };
  const Ref<SceneObject> prefab = AnyOf(rigidBodyTemplates, random), thing = prefab ? prefab->Copy(object->Parent()) : nullptr;
  if (!thing) return;
  const float right = either(), up = either();
  thing->Transform()->SetPosition(place.Position() + (place.Right() * right + place.Up() * up) * emitRadius);
  const Vector3 turn{random.Value(), random.Value(), random.Value()};
  thing->Transform()->SetRotation(engine::Euler(turn * 360.f));
  if (const Ref<SmashableObject> loose = thing->Get<SmashableObject>()) loose->WakeRB(awake);
  const Ref<engine::RigidBody> body = thing->Get<engine::RigidBody>();
  if (!body) return thing->Destroy();
  const float upwards = random.Value(), aside = random.Value();
  const Vector3 way = engine::Normalized(place.Forward() + (place.Up() * upwards + place.Right() * aside) * directionalRandom);
  body->SetMass(mass);
  body->SetVelocity(way * speed());
  const Vector3 spin{either(), either(), either()};
  body->SetAngularVelocity(spin * speed());
}
