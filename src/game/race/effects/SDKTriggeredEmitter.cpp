#include "game/race/effects/SDKTriggeredEmitter.h"
#include "core/NonGameplayRandom.h"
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
  const float distancePastGate = engine::Dot(driver->Position() - gate.Position(), gate.Forward());
  const bool isThrough = flipGateDirection ? distancePastGate < 0 : distancePastGate > 0;
  if (!isThrough) _wasDriverBeforeGate = true;
  // Emits only if the car was in front of the gate before. A track piece is created first and moved to its place later, so the car
  // could be beyond the gate from the start.
  if (!isThrough || !_wasDriverBeforeGate) return;
  _hasTriggeded = true;
  Emit();
}

void SDKTriggeredEmitter::Emit() {
  engine::Transform& emitter = emitTransform ? *emitTransform : *object->Transform();
  if (emitCount > 0) EmitParticles(emitter);
  for (int i = 0; i < numTemplatesToLaunch; ++i) Launch(emitter);
}

// Returns a random template, or null if there are none.
static Ref<SceneObject> RandomTemplate(const std::vector<Ref<SceneObject>>& templates, engine::RandomGenerator& random) {
  return templates.empty() ? nullptr : templates[size_t(random.Range(0, int(templates.size())))];
}

void SDKTriggeredEmitter::EmitParticles(engine::Transform& emitter) {
  if (!_particleSystem) {
    const Ref<SceneObject> prefab = RandomTemplate(particleSystemTemplates, NonGameplayRandom());
    if (prefab) _particleSystem = prefab->Copy(emitter.object)->Get<engine::ParticleSystem>();
  }
  if (_particleSystem) _particleSystem->Emit(emitCount);
  else engine::LogInfo("### can't emit, _particleSystem is null", this);
}

// Launches an object. Since it can hit cars, its flight uses the race's own random numbers, so that races stay reproducible.
void SDKTriggeredEmitter::Launch(const engine::Transform& emitter) {
  constexpr float mass = .05f;     // t, as for all bodies
  constexpr float awakeTime = 10;  // time in s for which the launched object keeps moving, before it may come to rest
  engine::RandomGenerator& random = engine::Random::Shared();
  const auto randomOffset = [&] { return random.Value() - .5f; };
  const auto randomSpeed = [&] { return rbLaunchForceBase + random.Value() * rbLaunchForceRandom; };  // m/s; for the spin, rad/s
  const Ref<SceneObject> prefab = RandomTemplate(rigidBodyTemplates, random);
  const Ref<SceneObject> launched = prefab ? prefab->Copy(object->Parent()) : nullptr;
  if (!launched) return;

  const float right = randomOffset(), up = randomOffset();
  launched->Transform()->SetPosition(emitter.Position() + (emitter.Right() * right + emitter.Up() * up) * emitRadius);
  const Vector3 rotation{random.Value(), random.Value(), random.Value()};
  launched->Transform()->SetRotation(engine::Euler(rotation * 360.f));

  if (const Ref<SmashableObject> smashable = launched->Get<SmashableObject>()) smashable->WakeRB(awakeTime);
  const Ref<engine::RigidBody> body = launched->Get<engine::RigidBody>();
  if (!body) return launched->Destroy();

  const float upwards = random.Value(), sideways = random.Value();
  const Vector3 direction =
      engine::Normalized(emitter.Forward() + (emitter.Up() * upwards + emitter.Right() * sideways) * directionalRandom);
  body->SetMass(mass);
  body->SetVelocity(direction * randomSpeed());
  const Vector3 spin{randomOffset(), randomOffset(), randomOffset()};
  body->SetAngularVelocity(spin * randomSpeed());
}
