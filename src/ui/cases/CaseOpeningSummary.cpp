// The part of CaseOpeningModule after the last card: the summary, and the bonus card for an advert.
#include "engine/core/Declaration.h"
#include "engine/interface/Layout.h"
#include "game/data/player/DUserLevel.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/profile/UserData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/services/AdsManager.h"
#include "game/services/AdvertisingHelpers.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "toolkit/framework/AnimationHelper.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/cases/CaseOpeningModule.h"
#include "ui/cases/RewardBonusCardPopup.h"
#include "ui/cases/RewardInfoPanels.h"
#include "ui/results/RewardsScreen.h"

using namespace engine;
using UI::RewardItemData, UI::Popups::RewardBonusCardPopup;

// Returns true on wide screens, where the cards lie beside the case; on others, they lie in front of it.
static bool AreCardsBesideCase() { return Canvas::shape == eShape::Landscape; }
static CaseAnimation::Place CasePlace() { return AreCardsBesideCase() ? CaseAnimation::Place::Side : CaseAnimation::Place::Center; }

void CaseOpeningModule::StartSummaryMode() {
  phase = Phase::Summary;
  caseAnimation->SetCaseIdle();
  currencyRewardInfo->StopAnimations();
  UpdateHeaderMoney(eCurrencyType::Cash);
  UpdateHeaderMoney(eCurrencyType::Gold);
  HideCard();

  Data_Audio::sounds().UIRewardsSummary()->Play();
  summaryContainer->object->SetActive(true);
  CreateSummaryCards();
  LayOutSummary();
  caseAnimation->LerpCameraToTarget(CasePlace(), Transition::Animated);
  const float delay = AreCardsBesideCase() ? .25f : 0;  // s; the case moves aside first
  for (size_t i = 0; i < summaryCards.size(); ++i)
    AnimationHelper::AnimateInPanel(&RectOf(*summaryCards[i]->object), {.panelIndex = int(i), .verticalDistance = -40})
        ->SetDelay(delay)
        ->SetUnscaled();

  if (CanOfferBonusCard()) OfferBonusCard();
  else ShowNextButton();
}

void CaseOpeningModule::CreateSummaryCards() {
  const size_t count = std::min(rewardItems.size(), MaxRewardsDisplayedInSummary);
  for (size_t i = 0; i < count; ++i) {
    const Ref<SceneObject> card = summaryCardToClone->object->Copy(summaryCardToClone->object->Parent());
    card->SetActive(true);
    summaryCards.push_back(card->Get<UI::RewardCardView2D>());
    summaryCards.back()->Bind(rewardItems[i]);
  }
}

void CaseOpeningModule::ClearSummary() {
  for (const Ref<SceneObject> part : {summaryCardToClone->object, summaryContainer->object, summaryNextButton->object,
           summaryWatchAdButton->object, summarySkipButton->object})
    part->SetActive(false);
  for (auto& card : summaryCards) card->object->Destroy();
  summaryCards.clear();
}

// Returns the number of cards per row. The template has three rows, which suffice for MaxRewardsDisplayedInSummary.
static size_t CardsInRow(size_t cardCount) {
  constexpr size_t usualCount = CaseOpeningModule::CardsPerRow;
  if (cardCount <= usualCount) return usualCount;
  if (AreCardsBesideCase()) return (cardCount + 1) / 2;  // two rows fit better beside the case
  // 3 + 2 instead of 4 + 1, 3 + 3 instead of 4 + 2, 3 + 3 + 3 instead of 4 + 4 + 1
  const bool isMoreEvenInThrees = cardCount == 5 || cardCount == 6 || cardCount == 9;
  return isMoreEvenInThrees ? 3 : usualCount;
}

void CaseOpeningModule::LayOutSummary() {
  const auto rows = summaryCardRows->object->All<HorizontalLayout>(Scope::Descendants, Inactive::Include);
  const size_t count = summaryCards.size();
  const size_t cardsPerRow = CardsInRow(count);
  for (auto& row : rows) row->object->SetActive(false);
  for (size_t i = 0; i < count; ++i) {
    const Ref<SceneObject> row = rows.at(i / cardsPerRow)->object;
    row->SetActive(true);
    summaryCards[i]->object->SetParent(row, KeptPose::Local);
  }

  // Makes the cards as large as the space allows.
  const size_t columnCount = std::min(count, cardsPerRow);
  const size_t rowCount = (count + cardsPerRow - 1) / cardsPerRow;
  const Vector2 cardSize = summaryCardToClone->object->Get<LayoutElement>()->Size();
  const Vector2 gap(rows.front()->Spacing(), summaryCardRows->object->Get<VerticalLayout>()->Spacing());
  const Vector2 totalSize = Vector2(columnCount, rowCount) * (cardSize + gap) - gap;
  const Vector2 scale = summaryContainer->Size() / totalSize;
  summaryCardRows->SetSize(totalSize);
  summaryCardRows->SetLocalScale(std::min({scale.x, scale.y, maxSummaryScale}));
}

void CaseOpeningModule::OnOrientationChanged(bool) {
  if (phase != Phase::Summary) return;
  LayOutSummary();
  caseAnimation->LerpCameraToTarget(CasePlace(), Transition::Instant);
}

static void Reveal(Ref<KovraButton> button) {
  button->object->SetActive(true);
  button->PlayRevealAnimation();
}

void CaseOpeningModule::ShowNextButton() {
  EndBonusCardOffer();
  Reveal(summaryNextButton);
}
void CaseOpeningModule::OnSummaryNextClick() {
  RewardsScreen::Track({"Continue"});
  Continue();
}
void CaseOpeningModule::Continue() {
  PendingRewards::SetupRewards(nullptr);  // the player has seen all rewards
  if (const Ref<RewardsScreen> screen = UIScreenManager::GetCurrentScreenInstance<RewardsScreen>()) screen->HandleNextButton();
}

// ---- a bonus card for an advert

bool CaseOpeningModule::CanOfferBonusCard() const {
  const Row<DCase> openedCase = PendingRewards::Current.openedCase;
  return openedCase && openedCase->hasBonusCard && UserSettingsData::GDPR_HasConsented() && AdsManager::IsSupersonicRewardReady() &&
      !Storage::User().TutorialData().IsInRestrictedTutorial();
}

void CaseOpeningModule::OfferBonusCard() {
  Reveal(summaryWatchAdButton);
  Reveal(summarySkipButton);
  const int level = DUserLevel::GetLevelData(Storage::User().UserLevel())->level;  // at most the highest level in the data
  std::vector<std::string> pictures;
  for (auto& card : summaryWatchAdCardAssets)
    if (card.garagePower <= level) pictures.push_back(card.graphic);
  if (!pictures.empty()) pictureRoutine = StartRoutine(CyclePictures(std::move(pictures)));
}
void CaseOpeningModule::EndBonusCardOffer() {
  if (pictureRoutine) pictureRoutine->Stop();
  pictureRoutine = nullptr;
  summaryWatchAdButton->object->SetActive(false);
  summarySkipButton->object->SetActive(false);
}

// Shows the cards that the player may get, in quick succession.
Routine CaseOpeningModule::CyclePictures(std::vector<std::string> pictures) {
  const int count = int(pictures.size());
  int shown = 0;
  while (true) {
    summaryWatchAdCard->SetSprite(pictures[shown]);
    co_await RealSeconds(.1f);
    if (count > 1) shown = (shown + Random::Range(1, count)) % count;  // always a different one
  }
}

void CaseOpeningModule::OnSummarySkipClick() { OnSummaryNextClick(); }

void CaseOpeningModule::OnSummaryWatchAdClick() {
  EndBonusCardOffer();
  Data_Common::Tracking().Event_Case()->LogEvent({.action = {"Press"}, .label = {"Watch Ad"}});
  AdvertisingHelpers::WatchAd(
      To<&CaseOpeningModule::OnWatchedAd>(this), "Case_Extra_Card", To<&CaseOpeningModule::ShowNextButton>(this));
}

// Draws a card for one of the player's cars. The server grants it before it is shown, so that the player can't lose it.
void CaseOpeningModule::OnWatchedAd() {
  const Row<DCar> car = DRewardable::FindRandomRewardableOfRarity(eRarity::Random, DCar::GetAllOwnedCars());
  if (!car) return ShowNextButton();
  CarThumbs::PreparePlayerCar(car);  // prepares the car's picture during the server call
  const auto card = MakeShared<RewardItemData>(RewardItemData{Row<DRewardable>(car.Get())});
  const auto onGranted = To(this, [this, card](Row<DServerCall> call, int error) {
    const bool isGranted = error == ErrorCode::SUCCESS;
    if (!isGranted) ShowUnhandledError(call, error);
    if (IsDestroyed()) return;
    const bool isShown =
        isGranted && RewardBonusCardPopup::ShowRewardBonusCard(card, To<&CaseOpeningModule::OnBonusCardClosed>(this));
    if (!isShown) ShowNextButton();
  });
  Storage::User().InventoryData().SendRewardsToServer(card->Rewardable, card->Amount, onGranted);
}
