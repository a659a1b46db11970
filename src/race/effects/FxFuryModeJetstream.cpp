/*
 * Wraps a car in a glowing shell with particles while its fury mode runs. Bind fits the shell to
 * the car's hull, Play shows it and fades it in, and Stop fades it out and then hides it. Both
 * fades go through FadeStrength, which keeps one tween at a time in mStrengthTween.
 */
#include "race/effects/FxFuryModeJetstream.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "race/session/GameEngine.h"
#include "ui/framework/Fader.h"
#include "vehicle/assembly/Vehicle.h"
#include "vehicle/physics/DriftCar.h"

using engine::Ref, engine::Tween;

REGISTER(FxFuryModeJetstream);

void FxFuryModeJetstream::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Shell);
  FIELD(m_ParticleSystem);
}

void FxFuryModeJetstream::AtCreation() {
  SetStrength(0);
  m_ParticleSystem->Stop();
  m_ParticleSystem->Clear();
  m_Shell->SetActive(false);
}
// The tween's callbacks hold this object's pointer, so it must not outlive the object.
void FxFuryModeJetstream::AtDestruction() { if (mStrengthTween) mStrengthTween->Kill(); }

void FxFuryModeJetstream::Bind(Ref<KovraEngine::DriftCar> car) {
  mCar = car;
  if (!car->vehicle || !car->vehicle->MeshCollider) return;
  const Ref<engine::Mesh> hull = car->vehicle->MeshCollider->Mesh();
  if (!hull) return;
  // Copies a local position, so it lines up only if this object and the collider share a parent
  // space. Without a hull, the place and size stay as they were.
  object->Transform()->SetLocalPosition(car->vehicle->MeshCollider->object->Transform()->LocalPosition() + hull->bounds.center);
  object->Transform()->SetLocalScale(hull->bounds.Size());
}

void FxFuryModeJetstream::Play() {
  m_ParticleSystem->Play();
  m_Shell->SetActive(true);
  // OutBack overshoots, so the strength briefly passes 1 before it settles.
  FadeStrength(1, .2f, engine::Ease::OutBack, false);
  if (mCar && mCar->IsPlayer && GameEngine::IsInstantiated() && UI::Fader::IsInstantiated()) UI::Fader::Instance()->FlashFullWhite(.2f);
}
void FxFuryModeJetstream::Stop() {
  m_ParticleSystem->Stop();
  FadeStrength(0, 1, engine::Ease::InQuad, true);
}

void FxFuryModeJetstream::FadeStrength(float target, float duration, engine::Ease easing, bool hides) {
  // Otherwise a Play during Stop's fade would leave two tweens writing the strength, and the older
  // one would hide the shell at its end.
  if (mStrengthTween) mStrengthTween->Kill();
  const std::function<float()> get = [this] { return mStrength; };
  const std::function<void(float)> set = [this](float to) { SetStrength(to); };
  mStrengthTween = Tween::Value<float>(this, get, set, target, duration)->SetEase(easing);
  // Hiding waits for the end of the fade, since an inactive shell couldn't show it.
  if (hides) mStrengthTween->OnComplete({this, [this] { m_Shell->SetActive(false); }});
}

void FxFuryModeJetstream::SetStrength(float to) {
  static const engine::PropertyId strength = "_Strength";
  mStrength = to;
  engine::PropertyBlock values;
  values.SetFloat(strength, to);
  for (auto& renderer : m_Shell->All<engine::Renderer>(engine::Reach::Below, true)) renderer->SetPropertyBlock(values);
}
