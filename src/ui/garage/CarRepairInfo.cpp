/*
 * Shows a car's condition as a coloured bar, with a repair button while it is worn and a countdown
 * while it is being repaired. UpdateView derives the whole display from the bound car and is run
 * by binding, enabling, timer ticks and the end of an animation. While fillTween runs, it alone
 * moves the bar.
 */
#include "ui/garage/CarRepairInfo.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/profile/UserCarData.h"
#include "toolkit/widgets/KovraButton.h"

using namespace engine;

REGISTER(CarRepairInfo);

void CarRepairInfo::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_Wrench);
  FIELD(m_StatusIcon);
  FIELD(m_RepairButton);
  FIELD(m_BackgroundFill);
  FIELD(m_BarFill);
  FIELD(good);
  FIELD(warning);
  FIELD(serious);
  FIELD(m_RepairedFx);
  FIELD(m_TimerText);
}

void CarRepairInfo::Bind(Shared<UserCarData> userCarData) {
  // Otherwise the previous car's animation and countdown would go on writing to the bar and the
  // label.
  Unbind();
  mUserCarData = std::move(userCarData);
  // Has to come before UpdateView, which shows the label only if mRepairTimer is set.
  UpdateTimer();
  UpdateView();
}

void CarRepairInfo::Unbind() {
  Kill(fillTween);
  StopTimer();
  mUserCarData = nullptr;
  m_RepairedFx->SetActive(false);
}

Ref<KovraButton> CarRepairInfo::Button() const { return object->Get<KovraButton>(); }

void CarRepairInfo::UpdateView() {
  // Without a car, the bar is full and the button hidden, as for a car in perfect condition.
  const float condition = mUserCarData ? mUserCarData->RepairPercent() : 1;
  const bool isWorn = condition < 1;
  if (!fillTween) ShowCondition(condition);
  ShowDrivable(!mUserCarData || mUserCarData->IsCarDrivable());
  m_BackgroundFill->SetActive(isWorn);
  m_RepairButton->SetActive(isWorn);
  Button()->SetEnabled(isWorn);  // SetInteractable would grey the bar out
  m_TimerText->object->SetActive(isWorn && mRepairTimer);
}

void CarRepairInfo::ShowDrivable(bool isDrivable) {
  // The wrench itself stores the last state, so it has to be read before it is switched.
  const bool wasDrivable = m_Wrench->IsSwitchedOn();
  m_Wrench->SetActive(isDrivable);
  m_StatusIcon->SetActive(!isDrivable);
  if (isDrivable != wasDrivable) DrivableChanged();
}

// ---- the bar

void CarRepairInfo::ShowCondition(float condition) {
  constexpr float minLength = .01f;  // part of the full length; keeps the bar of a wreck visible
  m_BarFill->rect.SetAnchorMax({std::max(condition, minLength), m_BarFill->rect.AnchorMax().y});
  // Both limits are inclusive: .25 is serious, .4 and .5 are warning, .51 is good.
  if (condition <= SeriousPerc) m_BarFill->SetColor(serious);
  else if (condition <= WarningPerc) m_BarFill->SetColor(warning);
  else m_BarFill->SetColor(good);
}

void CarRepairInfo::AnimateToValueFrom(float from, float to) {
  Kill(fillTween);
  UpdateTimer();
  UpdateView();
  m_RepairedFx->SetActive(false);
  if (to <= from) return;  // nothing was repaired

  // From .4 to 1, the bar jumps back to .4, waits .33 s and then grows for .5 s, changing colour
  // on the way.
  ShowCondition(from);  // the other parts already show the new condition
  fillTween = Tween::Value(this, from, to, .5f, [this](float condition) { ShowCondition(condition); });
  fillTween->SetDelay(.33f)
      ->SetUnscaled()
      ->OnStart(To<&CarRepairInfo::LightUp>(this))
      ->OnComplete(To<&CarRepairInfo::OnAnimationCompleted>(this));
}

void CarRepairInfo::OnAnimationCompleted() {
  // Cleared first, since UpdateView leaves the bar alone while a tween is set.
  fillTween = nullptr;
  UpdateView();
  FlashRepaired();
}

// ---- the light

void CarRepairInfo::LightUp() {
  const Ref<CanvasGroup> light = m_RepairedFx->Get<CanvasGroup>();
  // A fade that is still running from an earlier flash would dim the light again.
  Tween::KillAll(light);
  light->SetAlpha(1);
  m_RepairedFx->SetActive(true);
}

void CarRepairInfo::FlashRepaired() {
  LightUp();
  const auto hide = To(this, [this] { m_RepairedFx->SetActive(false); });
  Tween::Fade(m_RepairedFx->Get<CanvasGroup>(), 0, .6f)->SetUnscaled()->OnComplete(hide);
}

// ---- the timer

void CarRepairInfo::UpdateTimer() {
  StopTimer();
  if (!mUserCarData || !mUserCarData->IsRepairInProgress()) return;
  mRepairTimer = MakeShared<CountdownTimer>();
  mRepairTimer->SetUseBold(false);
  CountdownTimersManager::SetTimer(mRepairTimer, mUserCarData->TimeRepairFinished(),
      {.label = m_TimerText,
          .onTimerUpdated = To<&CarRepairInfo::OnTimerUpdate>(this),
          .onTimerExpired = To<&CarRepairInfo::OnTimerExpired>(this)});
}

void CarRepairInfo::StopTimer() { CountdownTimersManager::RemoveTimer(std::exchange(mRepairTimer, nullptr)); }

void CarRepairInfo::OnTimerUpdate(float, int64_t) {
  // A hidden object catches up in AtEnable.
  if (object->IsActive() && !fillTween) UpdateView();
}

void CarRepairInfo::OnTimerExpired() {
  // Lets UpdateView hide the label.
  mRepairTimer = nullptr;
  UpdateView();
  FlashRepaired();
}
