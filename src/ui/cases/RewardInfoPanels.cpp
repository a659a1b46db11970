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
  const Row<DCurrency> currency = Data()->GetRewardableAs<DCurrency>();
  if (!currency) return 0;
  switch (currency->currencyType) {
    case eCurrencyType::Gold: return Storage::User().Gold();
    case eCurrencyType::Cash: return Storage::User().Cash();
    default: return 0;
  }
}

void CurrencyRewardInfoPanel::OnBinding(RewardItem item) {
  StopAnimations();
  const Row<DCurrency> currency = item->GetRewardableAs<DCurrency>();
  if (!currency) return;
  const bool isGold = currency->currencyType == eCurrencyType::Gold;
  currencyIcon->SetSprite(isGold ? "icon/gold" : "icon/cash");
  titleText->SetText((isGold ? UICopy::General_Gold() : UICopy::General_Cash())->copy());
  yourCurrencyLabel->SetText((isGold ? UICopy::Rewards_Your_Gold() : UICopy::Rewards_Your_Cash())->copy());
  yourCurrencyAmount->SetText(StringHelpers::FormatValueCommas(std::max(Balance() - item->Amount, 0)));
}

void CurrencyRewardInfoPanel::Animate() {
  StopAnimations();
  if (!HasBoundData() || !Data()->GetRewardableAs<DCurrency>()) return;
  constexpr float pulseDuration = .25f, minDuration = .3f, maxDuration = 2;  // s
  constexpr float amountPerSecond = 1500;                                    // how fast the number counts up, within these limits
  const int amount = Data()->Amount;
  const int balance = Balance();
  const float duration = std::clamp(float(amount) / amountPerSecond, minDuration, maxDuration);
  const int pulseCount = int(std::ceil(duration / pulseDuration));
  countTween = AnimationHelper::AnimateNumber(yourCurrencyAmount, std::max(balance - amount, 0), balance,
      {.duration = duration, .completeCallback = To(this, [] { Data_Audio::sounds().UIRewardsCoinLoop()->Stop(); })});
  currencyBar->SetLocalScale(1.25f);
  currencyBarFlash->SetAlpha(.4f);
  Tween::Scale(currencyBar, 1, pulseDuration)->SetLoops(pulseCount)->SetUnscaled();
  Tween::Fade(currencyBarFlash, 0, pulseDuration)->SetLoops(pulseCount)->SetUnscaled();
  Data_Audio::sounds().UIRewardsCoinLoop()->Play();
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
  if (!isMaxLevel) SetProgress(car->GetNumberOfCards(), car->GetNumberOfCardsToUpgrade());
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
  if (!userCar) {
    pIBar->SetValue(car);
    return;
  }
  pIBar->SetValue(*userCar);
  levelBar->Unbind();  // otherwise Bind would ignore the same car, although its number of cards may have changed
  levelBar->Bind(userCar);
  if (!userCar->IsMaxUpgradeLevel()) levelBar->SetProgress(CardsBeforeReward(), userCar->GetNumberOfCardsToUpgrade());
}

// Returns the number of cards without the reward: at least 0, since the player may have spent some meanwhile.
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
