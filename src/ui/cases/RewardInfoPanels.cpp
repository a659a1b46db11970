#include "ui/cases/RewardInfoPanels.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/ui/Copy/Garage.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/Copy/Rewards.h"
#include "game/data/store/DCurrency.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "toolkit/framework/AnimationHelper.h"
#include "toolkit/widgets/ProgressBar.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/garage/CarPIBar.h"

using namespace engine;

namespace UI {

REGISTER(CurrencyRewardInfoPanel);
REGISTER(CaseOpeningCarLevelBar);
REGISTER(CarRewardInfoPanel);

// ---- money

void CurrencyRewardInfoPanel::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(titleText);
  FIELD(yourCurrencyLabel);
  FIELD(yourCurrencyAmount);
  FIELD(currencyBar);
  FIELD(currencyBarFlash);
  FIELD(currencyIcon);
}

int CurrencyRewardInfoPanel::Balance() const {
  switch (Data()->GetRewardableAs<DCurrency>()->currencyType) {
    case eCurrencyType::Gold: return Storage::User().Gold();
    case eCurrencyType::Cash: return Storage::User().Cash();
    default: return 0;
  }
}
// At least 0, since the player may have spent some money meanwhile.
int CurrencyRewardInfoPanel::BalanceBeforeReward() const { return std::max(Balance() - Data()->Amount, 0); }

void CurrencyRewardInfoPanel::OnBinding(RewardItem item) {
  StopAnimations();
  const Row<DCurrency> currency = item->GetRewardableAs<DCurrency>();
  if (!currency) return;
  const bool isGold = currency->currencyType == eCurrencyType::Gold;
  currencyIcon->SetSprite(isGold ? "icon/gold" : "icon/cash");
  titleText->SetText((isGold ? UICopy::General_Gold() : UICopy::General_Cash())->copy());
  yourCurrencyLabel->SetText((isGold ? UICopy::Rewards_Your_Gold() : UICopy::Rewards_Your_Cash())->copy());
  yourCurrencyAmount->SetText(StringHelpers::FormatValueCommas(BalanceBeforeReward()));
}

void CurrencyRewardInfoPanel::Animate() {
  StopAnimations();
  if (!HasBoundData() || !Data()->GetRewardableAs<DCurrency>()) return;
  constexpr float amountPerSecond = 1500;
  constexpr float minDuration = .3f;  // s
  constexpr float maxDuration = 2;    // s
  const float duration = std::clamp(float(Data()->Amount) / amountPerSecond, minDuration, maxDuration);
  countTween = AnimationHelper::AnimateNumber(yourCurrencyAmount, BalanceBeforeReward(), Balance(),
      {.duration = duration, .completeCallback = To(this, [] { Data_Audio::sounds().UIRewardsCoinLoop()->Stop(); })});
  Data_Audio::sounds().UIRewardsCoinLoop()->Play();
  PulseBar(duration);
}

// Enlarges and lights up the bar several times, while the number counts.
void CurrencyRewardInfoPanel::PulseBar(float duration) {
  constexpr float pulseDuration = .25f;  // s
  const int pulseCount = int(std::ceil(duration / pulseDuration));
  currencyBar->SetLocalScale(1.25f);
  Tween::Scale(currencyBar, 1, pulseDuration)->SetLoops(pulseCount)->SetUnscaled();
  currencyBarFlash->SetAlpha(.4f);
  Tween::Fade(currencyBarFlash, 0, pulseDuration)->SetLoops(pulseCount)->SetUnscaled();
}

void CurrencyRewardInfoPanel::StopAnimations() {
  if (countTween) Data_Audio::sounds().UIRewardsCoinLoop()->Stop();
  Kill(countTween);
  Tween::KillAll(currencyBar);
  Tween::KillAll(currencyBarFlash);
  // These parts may already be gone when the panel is destroyed.
  if (currencyBar) currencyBar->SetLocalScale(1);
  if (currencyBarFlash) currencyBarFlash->SetAlpha(0);
}

// ---- cards

void CaseOpeningCarLevelBar::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(levelText);
  FIELD(upgradeText);
  FIELD(maxLevelText);
  FIELD(progressContainer);
  FIELD(upgradeAvailableFx);
  FIELD(progressBar);
}

void CaseOpeningCarLevelBar::OnBinding(Shared<UserCarData> car) {
  const bool isMaxLevel = car->IsMaxUpgradeLevel();
  levelText->SetText(UICopy::Garage_LevelX_Small()->Vars(car->GetUpgradeLevel() + 1));
  maxLevelText->SetActive(isMaxLevel);
  progressContainer->SetActive(!isMaxLevel);
  upgradeAvailableFx->SetActive(false);
}

void CaseOpeningCarLevelBar::SetProgress(int count, int max) {
  cardMax = max;
  progressBar->Setup(float(max));
  progressBar->SetProgress(float(count));
  upgradeText->object->SetActive(count >= max);
}

void CaseOpeningCarLevelBar::AnimateBar(int from, int to) {
  upgradeAvailableFx->SetActive(false);
  progressBar->SetProgress(float(from));
  if (to < cardMax) return progressBar->AnimateToValue(float(to));
  upgradeText->object->SetActive(false);  // the text stays hidden until the bar is full
  progressBar->AnimateToValue(float(to), To<&CaseOpeningCarLevelBar::PlayUpgradeAvailableFx>(this));
}
void CaseOpeningCarLevelBar::PlayUpgradeAvailableFx() {
  upgradeAvailableFx->SetActive(true);
  upgradeText->object->SetActive(true);
}

void CarRewardInfoPanel::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(carNameText);
  FIELD(carManufacturerText);
  FIELD(quantityText);
  FIELD(quantityContainer);
  FIELD(levelBar);
  FIELD(pIBar);
}

void CarRewardInfoPanel::OnBinding(RewardItem item) {
  const Row<DCar> car = item->GetRewardableAs<DCar>();
  userCar = Storage::User().GarageData().GetTypeOfCarFromGarage(car, LoanedCars::Include);
  DCar::SetTextFieldToCarDisplayName(carNameText, car);
  carManufacturerText->SetText(car->GetNameOfManufacturer());
  quantityText->SetText("x" + std::to_string(item->Amount));
  quantityContainer->object->SetActive(false);
  levelBar->object->SetActive(bool(userCar));
  if (!userCar) return pIBar->SetValue(car);

  pIBar->SetValue(*userCar);
  levelBar->Unbind();  // otherwise Bind would ignore the same car, although its level may have changed
  levelBar->Bind(userCar);
  if (!userCar->IsMaxUpgradeLevel()) levelBar->SetProgress(CardsBeforeReward(), userCar->GetNumberOfCardsToUpgrade());
}

// At least 0, since the player may have used some cards meanwhile.
int CarRewardInfoPanel::CardsBeforeReward() const { return std::max(userCar->GetNumberOfCards() - Data()->Amount, 0); }

void CarRewardInfoPanel::Animate() {
  if (!HasBoundData()) return;
  if (userCar && !userCar->IsMaxUpgradeLevel()) levelBar->AnimateBar(CardsBeforeReward(), userCar->GetNumberOfCards());
  quantityContainer->object->SetActive(true);
  Tween::KillAll(quantityContainer);
  quantityContainer->SetLocalScale(1);
  Tween::Scale(quantityContainer, {1, 0, 1}, .25f)->From()->SetUnscaled();
}

}  // namespace UI
