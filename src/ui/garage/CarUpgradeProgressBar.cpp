/*
 * Shows the owned and required cards as a bar and a label, and animates the step to the next
 * level. Show remembers the counts in shownCards, and PlayLevelUpAnimation drains the bar from
 * those to what the profile holds now; Refill then fills it for the level after. Calling
 * UpdateView between the upgrade and the animation would overwrite the counts from which the
 * animation starts.
 */
#include "ui/garage/CarUpgradeProgressBar.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/profile/UserCarData.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

REGISTER(CarUpgradeProgressBar);

// The steps of the animation after an upgrade, in s
static constexpr float DrainDuration = 1.5f;
static constexpr float FlareFadeDuration = .25f;
static constexpr float RefillDelay = 2.25f;
static constexpr float RefillDuration = 1;

void CarUpgradeProgressBar::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_Label);
  FIELD(m_ProgressFill);
  FIELD(m_ProgressFullOverlay);
  FIELD(flare);
  FIELD(particles);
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

// Needs bound data; UpdateView checks this before the call.
CarUpgradeProgressBar::Cards CarUpgradeProgressBar::CurrentCards() const {
  return {.owned = mUserCarData->GetNumberOfCards(), .required = mUserCarData->GetNumberOfCardsToUpgrade()};
}

void CarUpgradeProgressBar::UpdateView() {
  StopLevelUpAnimation();
  if (mUserCarData) Show(CurrentCards());
}

void CarUpgradeProgressBar::Show(Cards newCards) {
  shownCards = newCards;
  SetFill(newCards.Fraction());
  SetLabel(newCards);
  // Agrees with Fraction: 12 of 10 cards is clamped to a full bar, and a requirement of 0 counts
  // as full too.
  m_ProgressFullOverlay->SetActive(newCards.owned >= newCards.required);
}

void CarUpgradeProgressBar::SetLabel(Cards cards) {
  m_Label->SetText(StringHelpers::FormatValueCommas(cards.owned) + "/" + StringHelpers::FormatValueCommas(cards.required));
}

// ---- after an upgrade

// Drains the full bar, while its label counts down to the cards that are left.
void CarUpgradeProgressBar::PlayLevelUpAnimation(Callback<> callback) {
  StopLevelUpAnimation();
  m_ProgressFullOverlay->SetActive(false);
  particles->SetActive(true);
  flare->SetAlpha(1);
  SetFill(1);

  const Cards before = shownCards;  // the profile has the state after the upgrade already
  const int ownedNow = mUserCarData->GetNumberOfCards();
  // With 50 of 40 cards before and 10 now, the bar is half full at fraction .5 and the label reads
  // 30/40. The required number stays that of the old level until Refill.
  const auto drain = [this, before, ownedNow](float fraction) {  // fraction: from 1 to 0
    SetFill(fraction);
    const float owned = Lerp(float(ownedNow), float(before.owned), fraction);
    SetLabel({.owned = int(std::lround(owned)), .required = before.required});
  };
  // Refill starts after 1.5 + .25 + 2.25 = 4 s, and the callback follows 1 s later, or at once at
  // the highest level.
  levelUpSequence = Sequence::Create();
  levelUpSequence->Append(Tween::Value(m_ProgressFill, 1, 0, DrainDuration, drain)->SetEase(Ease::Linear));
  levelUpSequence->Append(Tween::Fade(flare, 0, FlareFadeDuration));
  levelUpSequence->AppendInterval(RefillDelay);
  levelUpSequence->AppendCallback(To(this, [this, callback] { Refill(callback); }));
  levelUpSequence->SetUnscaled();
}

void CarUpgradeProgressBar::Refill(Callback<> callback) {
  particles->SetActive(false);
  // The bar stays empty here, as the drain has left it.
  if (mUserCarData->IsMaxUpgradeLevel()) return callback();  // there is no further level for which the bar could fill

  const Cards nextCards = CurrentCards();
  SetLabel(nextCards);
  Tween::Value(m_ProgressFill, 0, nextCards.Fraction(), RefillDuration, [this](float fraction) { SetFill(fraction); })
      ->SetEase(Ease::Linear)
      ->SetUnscaled()
      ->OnComplete(To(this, [this, nextCards, callback] {
        // Also sets the overlay and stores the counts from which the next animation will drain.
        Show(nextCards);
        callback();
      }));
}

void CarUpgradeProgressBar::StopLevelUpAnimation() {
  Kill(levelUpSequence);
  // The tween of Refill isn't part of levelUpSequence, so it has to be stopped through its target.
  Tween::KillAll(m_ProgressFill);
  flare->SetAlpha(0);
  particles->SetActive(false);
}
