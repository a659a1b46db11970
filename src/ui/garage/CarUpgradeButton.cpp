/*
 * Keeps the upgrade button's card, progress bar and level text in step with one car. The level-up
 * animation borrows the text's position and alpha. StopLevelUpAnimation gives both back, which is
 * why Bind, AtDisable and the start of a new animation go through it.
 */
#include "ui/garage/CarUpgradeButton.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/Copy/Garage.h"
#include "game/profile/UserCarData.h"
#include "ui/garage/CarUpgradeProgressBar.h"
#include "ui/results/RewardCardTextures.h"

using namespace engine;
using UI::RewardCardTextures;

REGISTER(CarUpgradeButton);

void CarUpgradeButton::Declare(Declaration& d) {
  KovraButton::Declare(d);
  FIELD(m_ProgressBar);
  FIELD(m_LevelText);
  FIELD(m_CardImages);
}

void CarUpgradeButton::Bind(Shared<UserCarData> userCarData) {
  mUserCarData = std::move(userCarData);
  m_ProgressBar->Bind(mUserCarData);
  // Has to follow the change of mUserCarData, because it also writes the new car's level. For null
  // the text keeps its last wording.
  StopLevelUpAnimation();
  UpdateCardThumbnails();
}

void CarUpgradeButton::AtDisable() {
  KovraButton::AtDisable();
  StopLevelUpAnimation();
}

void CarUpgradeButton::AtDestruction() {
  mCard.Release();
  KovraButton::AtDestruction();
}

// ---- the card

void CarUpgradeButton::UpdateCardThumbnails() { mCard.Show(m_CardImages, mUserCarData ? mUserCarData->DCar() : nullptr); }

void CarUpgradeButton::RefreshCardThumbnails() {
  // Asks mCard for its car before Release gives the card up.
  if (mCard.Car()) RewardCardTextures::UnloadImmediately(mCard.Car());  // otherwise the old picture would be shown again
  mCard.Release();
  UpdateCardThumbnails();
}

// ---- the level

void CarUpgradeButton::ShowLevel(int level) { m_LevelText->SetText(UICopy::Garage_LevelX_Small()->Vars(level + 1)); }

// The old level moves to the right and fades out. Then the new one fades in at the usual position.
void CarUpgradeButton::PlayLevelUpAnimation(int newLevel) {
  constexpr float exitDistance = 30;                                      // canvas units
  constexpr float exitDuration = .25f, pause = .5f, entryDuration = .5f;  // s
  // Puts the text back first, otherwise the position saved below could be one from the middle of
  // an earlier animation.
  StopLevelUpAnimation();
  // For newLevel 3 the text first shows level 3, as players count from 1, and later 4.
  ShowLevel(newLevel - 1);
  const Ref<RectTransform> textRect = &m_LevelText->rect;
  usualTextPosition = textRect->AnchoredPosition();
  const auto setAlpha = [text = m_LevelText](float alpha) { text->SetMultiplier({1, 1, 1, alpha}); };

  mLevelUpSequence = Sequence::Create();
  mLevelUpSequence->Append(Tween::AnchorMoveX(textRect, usualTextPosition->x + exitDistance, exitDuration)->SetEase(Ease::InQuad));
  // Join runs the fade alongside the move instead of after it.
  mLevelUpSequence->Join(Tween::Value(m_LevelText, 1, 0, exitDuration, setAlpha)->SetEase(Ease::InQuad));
  // The text is transparent at this point, so neither the jump back nor the new number is seen.
  mLevelUpSequence->AppendCallback(To(this, [this, newLevel] {
    ResetTextPosition();
    ShowLevel(newLevel);
  }));
  mLevelUpSequence->AppendInterval(pause);
  mLevelUpSequence->Append(Tween::Value(m_LevelText, 0, 1, entryDuration, setAlpha)->SetEase(Ease::OutQuad));
  mLevelUpSequence->SetUnscaled();
}

void CarUpgradeButton::StopLevelUpAnimation() {
  Kill(mLevelUpSequence);
  m_LevelText->SetMultiplier(Color());  // opaque again
  ResetTextPosition();
  if (mUserCarData) ShowLevel(mUserCarData->GetUpgradeLevel());
}

void CarUpgradeButton::ResetTextPosition() {
  if (usualTextPosition) m_LevelText->rect.SetAnchoredPosition(*usualTextPosition);
  // Makes further calls do nothing, so an outdated position can't overwrite a later layout.
  usualTextPosition.reset();
}
