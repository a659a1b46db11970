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
  FIELD(m_BackgroundFill);
  FIELD(m_RepairButton);
  FIELD(m_RepairedFx);
  FIELD(m_BarFill);
  FIELD(m_TimerText);
  FIELD(good);
  FIELD(warning);
  FIELD(serious);
}

Ref<KovraButton> CarRepairInfo::Button() const { return object->Get<KovraButton>(); }

void CarRepairInfo::Bind(Shared<UserCarData> userCarData) {
  Unbind();
  mUserCarData = std::move(userCarData);
  UpdateTimer();
  UpdateView();
}

void CarRepairInfo::Unbind() {
  Kill(fillTween);
  StopTimer();
  mUserCarData = nullptr;
  if (m_RepairedFx) m_RepairedFx->SetActive(false);
}

void CarRepairInfo::StopTimer() { CountdownTimersManager::RemoveTimer(std::exchange(mRepairTimer, nullptr)); }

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

void CarRepairInfo::OnTimerUpdate(float, int64_t) {
  if (object->IsActive() && !fillTween) UpdateView();
}

void CarRepairInfo::OnTimerExpired() {
  mRepairTimer = nullptr;
  UpdateView();
  FlashRepaired();
}

// Shows a light that fades out.
void CarRepairInfo::FlashRepaired() {
  const Ref<CanvasGroup> glow = m_RepairedFx->Get<CanvasGroup>();
  Tween::KillAll(glow);
  m_RepairedFx->SetActive(true);
  glow->SetAlpha(1);
  Tween::Fade(glow, 0, .6f)->SetUnscaled()->OnComplete(To(this, [this] { m_RepairedFx->SetActive(false); }));
}

void CarRepairInfo::UpdateView() {
  const float condition = mUserCarData ? mUserCarData->RepairPercent() : 1;
  const bool isWorn = condition < 1;
  if (!fillTween) ShowCondition(condition);
  Button()->SetEnabled(isWorn);  // SetInteractable would grey the bar out
  m_BackgroundFill->SetActive(isWorn);
  m_RepairButton->SetActive(isWorn);

  const bool isUndrivable = mUserCarData && !mUserCarData->IsCarDrivable();
  const bool wasUndrivable = m_StatusIcon->IsSwitchedOn();
  m_StatusIcon->SetActive(isUndrivable);
  m_Wrench->SetActive(!isUndrivable);
  if (isUndrivable != wasUndrivable) DrivableChanged();
  m_TimerText->object->SetActive(isWorn && mRepairTimer);
}

void CarRepairInfo::ShowCondition(float condition) {
  constexpr float minLength = .01f;  // so that the bar of a wreck is visible, too
  m_BarFill->rect.SetAnchorMax({std::max(condition, minLength), m_BarFill->rect.AnchorMax().y});
  if (condition <= SeriousPerc) m_BarFill->SetColor(serious);
  else m_BarFill->SetColor(condition <= WarningPerc ? warning : good);
}

void CarRepairInfo::AnimateToValueFrom(float from, float to) {
  Kill(fillTween);
  UpdateTimer();
  UpdateView();
  m_RepairedFx->SetActive(false);
  if (to <= from) return;  // nothing was repaired
  ShowCondition(from);     // the bar starts at the old condition; UpdateView has already changed the other parts
  const auto setCondition = [this](float condition) {
    ShowCondition(condition);
    FlashRepaired();  // repeated in each frame, so that the light stays on until the bar stops
  };
  fillTween = Tween::Value(this, from, to, .5f, setCondition);
  fillTween->SetDelay(.33f)->SetUnscaled()->OnComplete(To<&CarRepairInfo::OnAnimationCompleted>(this));
}

void CarRepairInfo::OnAnimationCompleted() {
  fillTween = nullptr;
  UpdateView();
}
