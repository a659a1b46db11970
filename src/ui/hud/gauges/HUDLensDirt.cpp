#include "ui/hud/gauges/HUDLensDirt.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Random.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"

using namespace engine;

namespace UI {

REGISTER(HUDLensDirt);

// Returns a random number from a separate generator, since visual effects mustn't influence the game's random numbers.
static float RandomBetween(float a, float b) {
  static RandomGenerator generator;
  return generator.Range(a, b);
}

void HUDLensDirt::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_DirtImages);
}

// The template places all blots in the middle of the screen, so they are hidden until they are needed.
void HUDLensDirt::AtCreation() {
  for (auto& image : m_DirtImages) {
    image->SetAlpha(0);
    image->object->SetActive(false);
  }
}

void HUDLensDirt::AtEnable() { GameEvents::EngineHUDEventTriggered.Add<&HUDLensDirt::OnEngineHUDTrigger>(this); }

void HUDLensDirt::AtDisable() {
  GameEvents::EngineHUDEventTriggered.Remove<&HUDLensDirt::OnEngineHUDTrigger>(this);
  StopHide();
  for (auto& image : mActiveImages) {
    Tween::KillAll(image);
    image->object->SetActive(false);
  }
  mActiveImages.clear();
  mActive = false;
}

void HUDLensDirt::OnEngineHUDTrigger(const EngineHUDEvent& event) {
  if (mActive) return;
  float strength = 0;
  if (event.eventType == HUD_EVENT_TYPE::explosionHit)
    strength = event.eventParam / 2;  // the parameter is twice the magnitude of the explosion
  else if (event.eventType == HUD_EVENT_TYPE::land) {
    constexpr float maxForce = 2;  // harder landings bring no more dirt
    const auto [isPlayer, force] = std::any_cast<std::pair<bool, float>>(event.eventObject);
    if (isPlayer) strength = force / maxForce;
  }
  if (strength > 0) ShowDirt(Clamp01(strength));
}

Vector2 HUDLensDirt::GetRandomPosition() const {
  const Vector2 halfSize = rect.Size() / 2.f;
  return {RandomBetween(-halfSize.x, halfSize.x), RandomBetween(-halfSize.y, halfSize.y)};
}

// Returns the colour of water, snow or dust, depending on the road. All are light: dark blots would look like mould in the sky.
static Color DirtColor() {
  using enum COLORGRADE_ENVIRONMENT;
  static constexpr COLORGRADE_ENVIRONMENT snowy[] = {cgScheme_siberia, cgScheme_siberiaB, cgScheme_SIOvercast, cgScheme_SIDay};
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->IsWet()) return Color::Hex(0xC4D4E2);
  const bool isSnowy = race && std::ranges::count(snowy, race->CGEnvironment());
  return Color::Hex(isSnowy ? 0xF2F6FA : 0xF2DDBA);
}

void HUDLensDirt::ShowDirt(float force) {
  if (m_DirtImages.empty()) return;
  mActive = true;
  constexpr float typicalShare = .35f;  // share of the blots; their number is drawn between this and the force of the hit
  const float share = RandomBetween(typicalShare, force);
  const size_t count = std::min(size_t(std::ceil(share * float(m_DirtImages.size()))), m_DirtImages.size());
  mActiveImages.assign(m_DirtImages.begin(), m_DirtImages.begin() + ptrdiff_t(count));
  const Color color = DirtColor();
  for (auto& image : mActiveImages) {
    image->rect.SetAnchoredPosition(GetRandomPosition());
    const float scale = RandomBetween(.35f, 1);
    image->rect.SetLocalScale({scale, scale, 1});
    image->rect.SetAngle(RandomBetween(0, 360));
    image->SetColor(color.TimesAlpha(0));
    image->object->SetActive(true);
    Tween::KillAll(image);
    const float alpha = RandomBetween(.35f, .7f);
    const float delay = RandomBetween(0, .15f);
    Tween::Fade(image, alpha, .25f)->SetDelay(delay)->SetUnscaled();
  }
  HideDirt(RandomBetween(1.25f, 2));
}

void HUDLensDirt::HideDirt(float delay) {
  StopHide();
  mHideCoroutine = StartRoutine(HideDirtInternal(delay));
}

void HUDLensDirt::StopHide() {
  if (auto routine = std::exchange(mHideCoroutine, nullptr)) routine->Stop();
}

Routine HUDLensDirt::HideDirtInternal(float delay) {
  constexpr float fadeDuration = .2f;  // s
  constexpr float maxFadeDelay = .5f;  // s; the blots fade one after the other
  co_await Seconds(delay);
  for (auto& image : mActiveImages) {
    const Callback<> hide(this, [image] { image->object->SetActive(false); });
    Tween::Fade(image, 0, fadeDuration)->SetDelay(RandomBetween(0, maxFadeDelay))->OnComplete(hide);
  }
  mActiveImages.clear();
  co_await Seconds(maxFadeDelay + fadeDuration);
  mActive = false;
}

}  // namespace UI
