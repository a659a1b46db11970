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
  Kill(filling);
  if (mRepairTimer) CountdownTimersManager::RemoveTimer(std::exchange(mRepairTimer, nullptr));
  mUserCarData = nullptr;
  if (m_RepairedFx) m_RepairedFx->SetActive(false);
}

void CarRepairInfo::UpdateTimer() {
  if (mRepairTimer) CountdownTimersManager::RemoveTimer(std::exchange(mRepairTimer, nullptr));
  if (!mUserCarData || !mUserCarData->IsRepairInProgress()) return;
  mRepairTimer = MakeShared<CountdownTimer>();
  mRepairTimer->SetUseBold(false);
  CountdownTimersManager::SetTimer(mRepairTimer, mUserCarData->TimeRepairFinished(), m_TimerText,
      To<&CarRepairInfo::OnTimerUpdate>(this), To<&CarRepairInfo::OnTimerExpired>(this));
}
void CarRepairInfo::OnTimerUpdate(float, int64_t) {
  if (object->IsActive() && !filling) UpdateView();
}
void CarRepairInfo::OnTimerExpired() {
  mRepairTimer = nullptr;
  UpdateView();
  FlashRepaired();
}
// Shows a light that fades out.
void CarRepairInfo::FlashRepaired() {
  const Ref<CanvasGroup> light = m_RepairedFx->Get<CanvasGroup>();
  Tween::KillAll(light);
  m_RepairedFx->SetActive(true);
  light->SetAlpha(1);
  Tween::Fade(light, 0, .6f)->SetUnscaled()->OnComplete(To(this, [this] { m_RepairedFx->SetActive(false); }));
}

void CarRepairInfo::UpdateView() {
  const float condition = mUserCarData ? mUserCarData->RepairPercent() : 1;
  const bool isWorn = condition < 1;
  if (!filling) Fill(condition);
  Button()->SetEnabled(isWorn);  // not by SetInteractable, which would grey the bar out
  m_BackgroundFill->SetActive(isWorn);
  m_RepairButton->SetActive(isWorn);
  const bool isWreck = mUserCarData && !mUserCarData->IsCarDrivable(), wasWreck = m_StatusIcon->IsSwitchedOn();
  m_StatusIcon->SetActive(isWreck);
  m_Wrench->SetActive(!isWreck);
  if (isWreck != wasWreck) DriveableChanged();
  m_TimerText->object->SetActive(isWorn && mRepairTimer);
}

void CarRepairInfo::Fill(float condition) {
  m_BarFill->rect.SetAnchorMax({std::max(condition, .01f), m_BarFill->rect.AnchorMax().y});
  m_BarFill->SetColor(condition <= SeriousPerc ? serious : condition <= WarningPerc ? warning : good);
}

void CarRepairInfo::AnimateToValueFrom(float fromValue, float toValue) {
  Kill(filling);
  UpdateTimer();
  UpdateView();  // only the bar is animated
  m_RepairedFx->SetActive(false);
  Fill(fromValue);
  const auto at = std::make_shared<float>(fromValue);
  auto set = [this, at](float to) {
    Fill(*at = to);
    FlashRepaired();
  };
  filling = Tween::Value<float>(
      this, [at] { return *at; }, set, toValue, .5f)
                ->SetDelay(.33f)
                ->SetUnscaled()
                ->OnComplete(To<&CarRepairInfo::AtAnimated>(this));
}
void CarRepairInfo::AtAnimated() {
  filling = nullptr;
  UpdateView();
}
