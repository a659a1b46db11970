#include "ui/garage/CarUpgradeProgressBar.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/profile/UserCarData.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

REGISTER(CarUpgradeProgressBar);

void CarUpgradeProgressBar::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_Label);
  FIELD(m_ProgressFill);
  FIELD(m_ProgressFullOverlay);
  FIELD(flare);
  FIELD(particles);
  FIELD(DrainDuration);
  FIELD(RefillDelay);
  FIELD(RefillDuration);
}
void CarUpgradeProgressBar::AtCreation() {
  flare->SetAlpha(0);
  particles->SetActive(false);
}

void CarUpgradeProgressBar::Bind(Shared<UserCarData> userCarData) {
  mUserCarData = std::move(userCarData);
  object->SetActive(bool(mUserCarData));
  UpdateView();
}
void CarUpgradeProgressBar::UpdateView() {
  StopLevelUpAnimation();
  if (mUserCarData) Show({mUserCarData->GetNumberOfCards(), mUserCarData->GetNumberOfCardsToUpgrade()});
}

static std::string Label(int owned, int required) {
  return StringHelpers::FormatValueCommas(owned) + "/" + StringHelpers::FormatValueCommas(required);
}
void CarUpgradeProgressBar::Show(Cards now) {
  cards = now;
  Fill(cards.Share());
  m_Label->SetText(Label(cards.owned, cards.required));
  m_ProgressFullOverlay->SetActive(cards.owned >= cards.required);
}

void CarUpgradeProgressBar::PlayLevelUpAnimation(Callback<> callback) {
  StopLevelUpAnimation();
  whenDone = std::move(callback);
  const int before = cards.owned, required = cards.required, now = mUserCarData->GetNumberOfCards();
  m_ProgressFullOverlay->SetActive(false);
  particles->SetActive(true);
  flare->SetAlpha(1);
  Fill(1);
  const auto share = std::make_shared<float>(1.f);
  auto drain = [this, share, before, required, now](float to) {
    Fill(*share = to);
    m_Label->SetText(Label(int(std::lround(Lerp(float(now), float(before), to))), required));
  };
  levelUp = Sequence::Create();
  levelUp->Append(Tween::Value<float>(
      m_ProgressFill, [share] { return *share; }, drain, 0, DrainDuration)
                      ->SetEase(Ease::Linear));
  levelUp->Append(Tween::Fade(flare, 0, .25f));
  levelUp->AppendInterval(.25f + RefillDelay);
  levelUp->AppendCallback(To<&CarUpgradeProgressBar::Refill>(this));
  levelUp->SetUnscaled();
}
void CarUpgradeProgressBar::Refill() {
  levelUp = nullptr;
  particles->SetActive(false);
  if (mUserCarData->IsMaxUpgradeLevel()) return End();
  const Cards now{mUserCarData->GetNumberOfCards(), mUserCarData->GetNumberOfCardsToUpgrade()};
  m_Label->SetText(Label(now.owned, now.required));
  const Ref<RectTransform> fill = m_ProgressFill;
  Tween::Value<float>(
      fill, [fill] { return fill->AnchorMax().x; }, [this](float to) { Fill(to); }, now.Share(), RefillDuration)
      ->SetEase(Ease::Linear)
      ->SetUnscaled()
      ->OnComplete(To(this, [this, now] {
        Show(now);
        End();
      }));
}
void CarUpgradeProgressBar::End() { std::exchange(whenDone, {})(); }

void CarUpgradeProgressBar::StopLevelUpAnimation() {
  Kill(std::exchange(levelUp, nullptr));
  Tween::KillAll(m_ProgressFill);
  flare->SetAlpha(0);
  particles->SetActive(false);
}
