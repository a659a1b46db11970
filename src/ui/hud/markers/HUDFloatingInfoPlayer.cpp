#include "ui/hud/markers/HUDFloatingInfoPlayer.h"
#include "core/SuperString.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/framework/AnimationHelper.h"
#include "ui/hud/gauges/HUDLowTimeIndicator.h"
#include "ui/hud/markers/HUDFloatingInfoHealthBar.h"

using namespace engine;

namespace UI {

REGISTER(HUDFloatingInfoPlayer);

void HUDFloatingInfoPlayer::Declare(Declaration& d) {
  HUDFloatingInfo::Declare(d);
  OPTIONAL(m_LowHealthIndicator);
  FIELD(m_HealthGainContainer);
  FIELD(m_HealthGainText);
  FIELD(m_LowHealthThreshold);
  OPTIONAL(m_LowTimeIndicator);
}

void HUDFloatingInfoPlayer::AtCreation() {
  HUDFloatingInfo::AtCreation();
  if (m_LowTimeIndicator) m_LowTimeIndicator->object->SetActive(false);
}

static float DamageLimit() { return GameEngine::currentRace ? GameEngine::currentRace->damageLimit : 0; }

void HUDFloatingInfoPlayer::OnBinding(Car car) {
  m_HealthBar->AlwaysShow = DamageLimit() > 0;  // the player's panel always has a health bar
  // The race is lost once the damage since the start has reached the limit.
  const float startShare = car->HealthStarting() / 100;  // HealthStarting: percent
  m_HealthBar->DamageLimitRatio = startShare - DamageLimit();
  HUDFloatingInfo::OnBinding(car);
}

void HUDFloatingInfoPlayer::OnInitialize() {
  if (m_LowHealthIndicator) m_LowHealthIndicator->object->SetActive(false);
  m_HealthGainContainer->object->SetActive(false);
  // In races with a time limit, the countdown is always active, and decides by itself when it is visible.
  const bool hasTimeLimit = GameEngine::currentRace && GameEngine::currentRace->timeLimit > 0;
  if (m_LowTimeIndicator) m_LowTimeIndicator->object->SetActive(hasTimeLimit);
}

void HUDFloatingInfoPlayer::OnUpdate() {
  if (!m_LowHealthIndicator) return;
  const bool isGainShown = m_HealthGainContainer->object->IsSwitchedOn();
  m_LowHealthIndicator->object->SetActive(!isGainShown && Data()->HealthP() < m_LowHealthThreshold);
}

void HUDFloatingInfoPlayer::OnCameraUpdated() {
  MoveTo(GetCarRoofScreenPosition());
  ScaleWithDistance();
}

void HUDFloatingInfoPlayer::ShowHealthGain(float amount) {
  if (amount <= 0) return;
  m_HealthGainText->SetText(StringCollider::SuperString::Format("+", amount, "%"));
  m_HealthBar->ShowImmediately();
  AnimationHelper::AnimateGain(m_HealthGainContainer);
}

}  // namespace UI
