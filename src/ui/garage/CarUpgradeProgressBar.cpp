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

CarUpgradeProgressBar::Cards CarUpgradeProgressBar::CurrentCards() const {
  return {mUserCarData->GetNumberOfCards(), mUserCarData->GetNumberOfCardsToUpgrade()};
}

void CarUpgradeProgressBar::UpdateView() {
  StopLevelUpAnimation();
  if (mUserCarData) Show(CurrentCards());
}

static std::string FormatCardCount(int owned, int required) {
  return StringHelpers::FormatValueCommas(owned) + "/" + StringHelpers::FormatValueCommas(required);
}

void CarUpgradeProgressBar::Show(Cards newCards) {
  shownCards = newCards;
  SetFill(shownCards.Fraction());
  m_Label->SetText(FormatCardCount(shownCards.owned, shownCards.required));
  m_ProgressFullOverlay->SetActive(shownCards.owned >= shownCards.required);
}

void CarUpgradeProgressBar::PlayLevelUpAnimation(Callback<> callback) {
  StopLevelUpAnimation();
  onComplete = std::move(callback);
  m_ProgressFullOverlay->SetActive(false);
  particles->SetActive(true);
  flare->SetAlpha(1);
  SetFill(1);

  const Cards before = shownCards;  // the profile already has the new level, and the cards that are left
  const int ownedNow = mUserCarData->GetNumberOfCards();
  const auto drain = [this, before, ownedNow](float fraction) {  // fraction: from 1 to 0
    SetFill(fraction);
    const float owned = Lerp(float(ownedNow), float(before.owned), fraction);
    m_Label->SetText(FormatCardCount(int(std::lround(owned)), before.required));
  };
  levelUpSequence = Sequence::Create();
  levelUpSequence->Append(Tween::Value(m_ProgressFill, 1, 0, DrainDuration, drain)->SetEase(Ease::Linear));
  constexpr float flareFade = .25f, pauseAfterFlare = .25f;  // s
  levelUpSequence->Append(Tween::Fade(flare, 0, flareFade));
  levelUpSequence->AppendInterval(pauseAfterFlare + RefillDelay);
  levelUpSequence->AppendCallback(To<&CarUpgradeProgressBar::Refill>(this));
  levelUpSequence->SetUnscaled();
}

void CarUpgradeProgressBar::Refill() {
  levelUpSequence = nullptr;
  particles->SetActive(false);
  if (mUserCarData->IsMaxUpgradeLevel()) return Finish();  // there are no further cards to show: the callback hides the bar
  const Cards nextCards = CurrentCards();
  m_Label->SetText(FormatCardCount(nextCards.owned, nextCards.required));
  Tween::Value(m_ProgressFill, 0, nextCards.Fraction(), RefillDuration, [this](float fraction) { SetFill(fraction); })
      ->SetEase(Ease::Linear)
      ->SetUnscaled()
      ->OnComplete(To(this, [this, nextCards] {
        Show(nextCards);
        Finish();
      }));
}

void CarUpgradeProgressBar::Finish() {
  const Callback<> callback = std::exchange(onComplete, {});
  callback();
}

void CarUpgradeProgressBar::StopLevelUpAnimation() {
  Kill(std::exchange(levelUpSequence, nullptr));
  Tween::KillAll(m_ProgressFill);
  flare->SetAlpha(0);
  particles->SetActive(false);
}
