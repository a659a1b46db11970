#include "ui/garage/GaragePurchasePopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Colors.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/Copy/Garage.h"
#include "game/data/sheets/upgrades/Settings.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "toolkit/framework/AnimationHelper.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/ProgressBar.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/garage/PerformanceIndexInfo.h"
#include "ui/home/Header.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/MainNav.h"
#include "ui/results/RewardCardTextures.h"

using namespace engine;
using UI::Header, UI::RewardCardTextures;

REGISTER(GaragePurchasePopup);

void GaragePurchasePopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(m_LevelText);
  FIELD(m_PurchasePriceText);
  FIELD(m_TierIncreaseText);
  FIELD(m_PowerBonusText);
  FIELD(m_PowerLevel);
  FIELD(m_CardImages);
  FIELD(m_ShopCallToAction);
  FIELD(m_PowerContainer);
  FIELD(m_UpgradeArrow);
  FIELD(purchaseButton);
  FIELD(m_TierInfo);
  FIELD(m_StatBarPrefab);
  FIELD(m_CreditsBar);
  CALL(Cancel);
  CALL(OnClickShopButton);
  CALL(OnClickPurchaseButton);
  CALL(ShowMissingCards);
}

static UserTutorialData& Tutorials() { return Storage::User().TutorialData(); }

// Returns true while the upgrade tutorial waits for the player's first purchase.
static bool IsFirstUpgrade() { return Tutorials().GetTutorialProgress(Tutorial::Upgrade) == UpgradeStep::BuyUpgrade; }

Ref<GaragePurchasePopup> GaragePurchasePopup::ShowGaragePurchasePopup(
    Shared<UserCarData> carData, Callback<> onCompletedPurchase, Callback<> onCanceled, ClosedCallback popupClosedCallback) {
  const auto popup = UIPopupManager::CreatePopup<GaragePurchasePopup>(UIPopupType::Garage_Purchase);
  if (!popup) return nullptr;
  popup->mCompletePurchaseCallback = std::move(onCompletedPurchase);
  popup->mCancelledCallback = std::move(onCanceled);
  popup->Initialise(std::move(carData), std::move(popupClosedCallback));
  return popup;
}

void GaragePurchasePopup::OnPopupOpened() {
  if (IsFirstUpgrade()) UI::Popups::ConversationPopup::ShowFingerPopup(&purchaseButton->rect);
}

void GaragePurchasePopup::AtDestruction() {
  if (mUserCarData) RewardCardTextures::Unload(mUserCarData->DCar());
  UIPopupBase::AtDestruction();
}

// ---- contents

// Players count levels from 1, like the button that leads here. The game counts them from 0.
static int LevelForPlayers(int level) { return level + 1; }

void GaragePurchasePopup::Initialise(Shared<UserCarData> carData, ClosedCallback popupClosedCallback) {
  mUserCarData = std::move(carData);
  const int level = mUserCarData->GetUpgradeLevel();
  mCanUpgrade = IsFirstUpgrade() || mUserCarData->GetNumberOfCards() >= mUserCarData->GetNumberOfCardsToUpgrade();
  m_LevelText->SetText(UICopy::Garage_LevelX()->Vars(LevelForPlayers(level)));
  m_PurchasePriceText->SetText(StringHelpers::FormatValueCommas(DUpgradeData::GetUpgradeCost(mUserCarData->DCar(), level)));
  m_CardImages->SetTexture(RewardCardTextures::Load(mUserCarData->DCar()));
  ShowGains();
  ShowCards();
  OnInitialise(std::move(popupClosedCallback));
}

void GaragePurchasePopup::ShowGains() {
  const int nextPI = mUserCarData->UpgradeData()->CalculatePIForNextLevel(mUserCarData->GetUpgradeLevel());
  const int gain = nextPI - mUserCarData->CurrentPerformanceIndex();
  m_TierInfo->UpdateDisplay(*mUserCarData, {});
  m_TierIncreaseText->object->SetActive(gain >= 1);
  m_TierIncreaseText->SetText("+" + std::to_string(gain));

  const int points = Data_Upgrades::Settings().Globals()->pointsPerUpgradeLevel;
  m_PowerContainer->SetActive(points >= 1 && !mUserCarData->IsSpecialCar());
  m_PowerBonusText->SetText("+" + StringHelpers::FormatValueCommas(points));
  m_PowerLevel->SetText(std::to_string(Storage::User().UserLevel()));

  const StatBar::All bars = StatBar::MakeAll(m_StatBarPrefab);
  for (const Ref<StatBar>& bar : bars) {
    bar->Init(mUserCarData, mUserCarData->GetUpgradeLevel(), Transition::Instant);
    bar->SetGainVisible(true);
  }
}

// Shows how many of the required cards the player has. Offers the upgrade if they suffice, otherwise a way to the store.
void GaragePurchasePopup::ShowCards() {
  purchaseButton->object->SetActive(mCanUpgrade);
  m_ShopCallToAction->SetActive(!mCanUpgrade && !mUserCarData->IsSpecialCar());
  // The bar is green if there are enough cards, otherwise blue.
  m_CreditsBar->BarFillImage()->SetColor(mCanUpgrade ? colors::Good : colors::Link);
  m_CreditsBar->BarFillImage()->SetLower(Color::Hex(0, 0));  // no gradient
  m_CreditsBar->Setup(float(mUserCarData->GetNumberOfCardsToUpgrade()));
  m_CreditsBar->SetProgress(float(mUserCarData->GetNumberOfCards()));
  m_UpgradeArrow->SetActive(mCanUpgrade);
}

// ---- buttons

void GaragePurchasePopup::OnClickPurchaseButton() {
  TrackPress("Upgrade");
  UI::Spinner::Show();
  // If the game is closed before the server answers, the tutorial mustn't ask for the upgrade again: its cards may be spent.
  if (IsFirstUpgrade()) Tutorials().SetTutorialProgress(Tutorial::Upgrade, UpgradeStep::HasBoughtUpgrade);
  mUserCarData->UpgradeCarCashAndCards(mUserCarData->GetUpgradeLevel(),
      Header::HoldUpdates(Header::Until::Answered, To<&GaragePurchasePopup::OnUpgradeComplete>(this)));
  Data_Audio::sounds().UISmallClick()->Play();
}

// Called when the server has answered. Errors aren't shown here, since the profile has already reported them to the player.
void GaragePurchasePopup::OnUpgradeComplete(Row<DServerCall>, int error) {
  UI::Spinner::Hide();
  Header::UpdateMoneyImmediately();
  const bool isSuccess = error == ErrorCode::SUCCESS;
  if (isSuccess) TrackUpgrade();
  // The upgrade tutorial continues even after a failure, so that new players don't get stuck.
  const bool canRetry = !isSuccess && !Tutorials().IsTutorialInProgress(Tutorial::Upgrade);
  if (canRetry) return;
  mCompletePurchaseCallback();
  if (!IsDestroyed()) ClosePopup();
}

void GaragePurchasePopup::ShowMissingCards() {
  const int missing = mUserCarData->GetNumberOfCardsToUpgrade() - mUserCarData->GetNumberOfCards();
  const std::string text = missing == 1 ? UICopy::Garage_Missing_Card_To_Upgrade_Single()->Vars(1)
                                        : UICopy::Garage_Missing_Card_To_Upgrade_Multiple()->Vars(missing);
  auto& callToAction = RectOf(*m_ShopCallToAction);
  AnimationHelper::AnimateFloatingText("cantBuy", text, Vector2(callToAction.Position()), &callToAction);
}

void GaragePurchasePopup::OnClickShopButton() {
  TrackPress("Go to Shop");
  UIPopupManager::CloseAllActivePopups();
  const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  if (home) home->SelectTab(MainNavModules::Store);
  else GoHome(MainNavModules::Store);
}

void GaragePurchasePopup::Cancel() {
  Track("Close", {});
  mCancelledCallback();
  ClosePopup();
}

// ---- analytics, which count levels like players

void GaragePurchasePopup::TrackPress(const char* button) const {
  Track("Press", {button, mUserCarData->DCar()->en, std::to_string(LevelForPlayers(mUserCarData->GetUpgradeLevel()))});
}

// Reports the old and the new level. Called after the purchase, which has already raised the car's level.
void GaragePurchasePopup::TrackUpgrade() const {
  const int newLevel = LevelForPlayers(mUserCarData->GetUpgradeLevel());
  Track("Upgrade", {mUserCarData->DCar()->en, std::to_string(newLevel - 1), std::to_string(newLevel)});
}

void GaragePurchasePopup::Track(const char* action, const std::vector<std::string>& labels) const {
  const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  const bool isForRace = home && home->mainNav->GetSelectedModule() == MainNavModules::Race;
  const Row<DTracking> event = isForRace ? Data_Common::Tracking().Event_Race() : Data_Common::Tracking().Event_Garage();
  event->LogEvent({.category = {"Upgrade"}, .action = {action}, .label = labels});
}
