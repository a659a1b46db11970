/*
 * Drives the streaming air around a fast car. SpeedJetstream checks each frame whether the car
 * should be streaming and acts only when the answer changes. The first start builds a copy of the
 * effect, binds it to the car and may add a wider collider; starts and stops then switch both.
 * FxJetstreamBase keeps one strength value that the tween reads and SetStrength writes, so a new
 * fade goes on from wherever the last one got to. Bind has to come before Play if the effect is to
 * fit the car and flash for the player.
 */
#include "race/effects/FxJetstream.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/storage/Resources.h"
#include "race/session/GameEngine.h"
#include "ui/framework/Fader.h"
#include "vehicle/assembly/Vehicle.h"
#include "vehicle/physics/DriftCar.h"
#include "vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Tween;

REGISTER(FxFuryModeJetstream);
REGISTER(FxSpeedJetstream);

void FxJetstreamBase::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Shell);
  FIELD(m_ParticleSystem);
}

void FxJetstreamBase::AtCreation() {
  SetStrength(0);
  m_ParticleSystem->Stop();
  m_ParticleSystem->Clear();
  m_Shell->SetActive(false);
}
// The tween's callbacks hold this object's pointer, so the tween must not outlive it.
void FxJetstreamBase::AtDestruction() {
  if (mStrengthTween) mStrengthTween->Kill();
}

// Without a collider or mesh the effect keeps its own place and size, but the car is still
// remembered for Play. The shell is 1 m on each side, so a hull of 2 x 1.5 x 4 m gives exactly
// that as the scale. The sum of positions fits only if effect and collider are placed in the same
// parent space.
void FxJetstreamBase::Bind(Ref<KovraEngine::DriftCar> car) {
  mCar = car;
  if (!car->vehicle || !car->vehicle->MeshCollider) return;
  const Ref<engine::Mesh> hull = car->vehicle->MeshCollider->Mesh();
  if (!hull) return;
  object->Transform()->SetLocalPosition(car->vehicle->MeshCollider->object->Transform()->LocalPosition() + hull->bounds.center);
  object->Transform()->SetLocalScale(hull->bounds.Size());
}

void FxJetstreamBase::Play() {
  m_ParticleSystem->Play();
  m_Shell->SetActive(true);
  FadeStrength(1, .2f, engine::Ease::OutBack, false);
  if (mCar && mCar->IsPlayer && GameEngine::IsInstantiated() && UI::Fader::IsInstantiated())
    UI::Fader::Instance()->FlashFullWhite(.2f);
}
// The shell stays active through the one-second fade and is hidden only when that completes.
void FxJetstreamBase::Stop() {
  m_ParticleSystem->Stop();
  FadeStrength(0, 1, engine::Ease::InQuad, true);
}

void FxJetstreamBase::FadeStrength(float target, float duration, engine::Ease easing, bool hides) {
  // Two live tweens would both write the strength, and an old fade-out left running would hide the
  // shell that Play has just shown again. Half a second into Stop, InQuad has brought 1 down to
  // .75, and a new Play climbs from there.
  if (mStrengthTween) mStrengthTween->Kill();
  const std::function<float()> get = [this] { return mStrength; };
  const std::function<void(float)> set = [this](float to) { SetStrength(to); };
  mStrengthTween = Tween::Value<float>(this, get, set, target, duration)->SetEase(easing);
  if (hides) mStrengthTween->OnComplete(To(this, [this] { m_Shell->SetActive(false); }));
}

void FxJetstreamBase::SetStrength(float to) {
  static const engine::PropertyId strength = "_Strength";
  mStrength = to;
  engine::PropertyBlock values;
  values.SetFloat(strength, to);
  for (auto& renderer : m_Shell->All<engine::Renderer>(engine::Reach::Below, true)) renderer->SetPropertyBlock(values);
}

namespace KovraEngine::Effects {

REGISTER(SpeedJetstream);

Ref<engine::MeshCollider> AddHitBox(DriftCar& car, const char* name, engine::Vector3 scale) {
  const Ref<engine::MeshCollider> hull = car.vehicle ? car.vehicle->MeshCollider : nullptr;
  if (!hull) return nullptr;
  const engine::Transform& place = *hull->object->Transform();
  const Ref<engine::SceneObject> wide = engine::SceneObject::Create(name, hull->object->Parent());
  // Stays inactive while it is set up; the caller switches it on through the returned collider's
  // object. With no hull to copy, the result is null.
  wide->SetActive(false);
  wide->layer = hull->object->layer;
  wide->Transform()->SetLocalPosition(place.LocalPosition());
  wide->Transform()->SetLocalRotation(place.LocalRotation());
  wide->Transform()->SetLocalScale(place.LocalScale() * scale);
  const Ref<engine::MeshCollider> collider = wide->Add<engine::MeshCollider>();
  collider->SetMaterial(hull->Material());
  collider->SetMesh(hull->Mesh());
  collider->SetConvex(hull->IsConvex());
  return collider;
}

void SpeedJetstream::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_HitBoxScale);
  CALL(OnSpeedJetstreamStarted);
  CALL(OnSpeedJetstreamStopped);
}

void SpeedJetstream::EachFrame() {
  const Ref<DriftCar> car = object->Get<DriftCar>();
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const bool streams =
      DriftHandling::ultraSuperHyperBoostForever && car && !car->DidCrash && race && race->EngineState() == ENGINESTATE::running;
  // The exchange stores the new state and hands back the old one, so each start or stop is
  // reported once. A crash or a race that leaves the running state also counts as a stop.
  if (std::exchange(isStreaming, streams) == streams) return;
  if (streams) OnSpeedJetstreamStarted();
  else OnSpeedJetstreamStopped();
}

void SpeedJetstream::SetupFx() {
  const Ref<DriftCar> car = object->Get<DriftCar>();
  // Built on the first start and kept, so later starts reuse the same copy. A scale of one needs
  // no second collider, as it would only match the hull.
  if (_speedFx || !car) return;
  _speedCollider = m_HitBoxScale == engine::Vector3One ? nullptr : AddHitBox(*car, "SpeedCollider", m_HitBoxScale);
  const auto made = engine::Resources::Load<FxSpeedJetstream>("fx_speedJetstream");
  if (!made) return;
  _speedFx = made->object->Copy(object)->Get<FxSpeedJetstream>();
  _speedFx->Bind(car);
}
void SpeedJetstream::OnSpeedJetstreamStarted() {
  SetupFx();
  if (_speedFx) _speedFx->Play();
  if (_speedCollider) _speedCollider->object->SetActive(true);
}
void SpeedJetstream::OnSpeedJetstreamStopped() {
  if (_speedFx) _speedFx->Stop();
  if (_speedCollider) _speedCollider->object->SetActive(false);
}

}  // namespace KovraEngine::Effects
