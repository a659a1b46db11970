/*
 * Plays the opening of a case as a sequence driven in turn by the case's animation and the
 * player's taps. SetCaseAnimation and SetData must come first; OnOpen then connects the callbacks
 * and starts the animation, which reports each card as it comes out and as it is due to turn over.
 * A tap cuts an ejection short, moves on to the next card, or starts the summary after the last
 * one. The phase decides whether a tap counts, and rewardIndex says which reward the card, the
 * panel and the counter refer to.
 */
#include "ui/cases/CaseOpeningModule.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/store/DCurrency.h"
#include "game/meta/cases/PendingRewards.h"
#include "game/meta/missions/FTUETracker.h"
#include "game/services/AnalyticsUtilities.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "toolkit/framework/AnimationHelper.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "ui/cases/CaseCardRarityBadge.h"
#include "ui/cases/CaseLeaguePerksBadge.h"
#include "ui/cases/RewardInfoPanels.h"
#include "ui/home/Header.h"

using namespace engine;
using UI::RewardItem, UI::RewardItemData;

REGISTER(CaseOpeningModule);

void CaseOpeningModule::BonusCardPicture::Declare(Declaration& d) {
  FIELD(garagePower);
  FIELD(graphic);
}
void CaseOpeningModule::Declare(Declaration& d) {
  UIModule::Declare(d);
  FIELD(rewardCard);
  FIELD(headline);
  FIELD(rewardCount);
  FIELD(rewardCountContainer);
  FIELD(tapHint);
  FIELD(leaguePerksBadge);
  FIELD(cardRarityBadge);
  FIELD(carUnlockedMessage);
  FIELD(infoPanelContainer);
  FIELD(currencyRewardInfo);
  FIELD(carRewardInfo);
  FIELD(summaryContainer);
  FIELD(summaryCardRows);
  FIELD(summaryCardToClone);
  FIELD(summaryNextButton);
  FIELD(summaryWatchAdButton);
  FIELD(summarySkipButton);
  FIELD(summaryWatchAdCard);
  FIELD(summaryWatchAdCardAssets);
  CALL(OnButtonClick);
  CALL(OnSummaryNextClick);
  CALL(OnSummaryWatchAdClick);
  CALL(OnSummarySkipClick);
}

// Currencies first, then cards for the player's cars, new cars last; within each group, the rarest last. The values of eRewardType
// and eRarity are in this order.
static bool ComesBefore(const RewardItem& a, const RewardItem& b) {
  const auto orderOf = [](const RewardItemData& item) {
    // Tuples compare from left to right, and false comes before true: a legendary card for a car
    // that the player has precedes a common card for a new one.
    return std::tuple(item.Rewardable->rewardType, item.IsNewCar, item.Rewardable->rarity);
  };
  return orderOf(*a) < orderOf(*b);
}

void CaseOpeningModule::SetData(Shared<RewardData> rewards, Row<DVersusBonus> bonus) {
  rewardItems.clear();
  rewardIndex = 0;
  for (auto& [reward, amount] : rewards->AllRewards()) {
    // Such rewards get no card and aren't counted either.
    if (amount < 1) continue;
    const RewardItem item = MakeShared<RewardItemData>(RewardItemData{reward, amount});
    const Row<DCar> car = item->GetRewardableAs<DCar>();
    item->IsNewCar = car && std::ranges::count(rewards->NewCars(), car) > 0;
    rewardItems.push_back(item);
    CarThumbs::PreparePlayerCar(car);  // prepares the car's picture while the case opens
  }
  // Stable, so that rewards that compare as equal keep the order they have in the reward data.
  std::ranges::stable_sort(rewardItems, &ComesBefore);
  // Also sets the percentage that ShouldShowLeaguePerks reads once the case is open.
  leaguePerksBadge->SetLeagueBonuses(bonus);
}

// ---- opening and closing

// Reports to analytics that the player has opened this case.
static void TrackOpening(const DCase& dCase) {
  using Analytics::Utilities;
  // LogEvent gets no arguments here, so the shared values that describe the case must be set
  // before it.
  Utilities::TYPE = EnumNames<eCaseType>::Of(dCase.caseType);
  Utilities::CASE_ORIGIN = EnumNames<CaseOrigin>::Of(dCase.caseOrigin);
  Utilities::CASE_AD_VIEWS = dCase.AdViews;
  Data_Common::Tracking().Event_Metric_Case_Open()->LogEvent();
  Utilities::TYPE.clear();
  Utilities::CASE_AD_VIEWS = 0;
  // CASE_ORIGIN isn't cleared: it always describes the case that the player opened last.
}

void CaseOpeningModule::OnOpen() {
  UIModule::OnOpen();
  phase = Phase::AwaitsCard;
  ClearSummary();
  HideCard();
  UI::Header::ClearCurrencyShowers();
  // Keeps the old amounts in the header until the cards have shown what was won. OnClose ends the
  // hold.
  UI::Header::BeginHold();

  const Row<DCase> openedCase = PendingRewards::Current.openedCase;
  headline->SetText(openedCase ? openedCase->GetCopyText() : "");
  // With no rewards, Current() would throw, and without an animation nothing would ever eject a
  // card. The module is left at once instead.
  if (rewardItems.empty() || !caseAnimation) return Continue();
  // Without an opened case the rewards are still shown, but with an empty headline and without a
  // tracking event.
  if (openedCase) {
    caseAnimation->SetCase(*openedCase);
    TrackOpening(*openedCase);
  }

  // The callbacks are set before OpenCase, so that none of its events is missed.
  caseAnimation->OnCaseOpen = To<&CaseOpeningModule::OnCaseOpen>(this);
  caseAnimation->OnSpitCard = To<&CaseOpeningModule::OnCardEjected>(this);
  caseAnimation->OnFlipCard = To<&CaseOpeningModule::OnCardFlip>(this);
  caseAnimation->LerpCameraToTarget(CaseAnimation::Place::Center, Transition::Instant);
  caseAnimation->OpenCase();
  Data_Audio::sounds().UIRewardsChestOpen()->Play();

  FTUETracker::CompleteObjective("Case_Open");
  Data_Common::Tracking().Screen_CaseOpen()->LogScreen();
}

// Cleans up from whatever phase the module is left in, including a running advert offer.
void CaseOpeningModule::OnClose() {
  if (isActive) UI::Header::EndHold();  // OnClose is also called for a module that never opened
  UIModule::OnClose();
  EndBonusCardOffer();
  currencyRewardInfo->StopAnimations();
}

void CaseOpeningModule::AtEnable() {
  ResponsiveOrientationTrigger::OnChanged.Add<&CaseOpeningModule::OnOrientationChanged>(this);
  rewardCard->FlippedToFrontComplete.Add<&CaseOpeningModule::OnCardFlipComplete>(this);
}
void CaseOpeningModule::AtDisable() {
  ResponsiveOrientationTrigger::OnChanged.Remove<&CaseOpeningModule::OnOrientationChanged>(this);
  // The card may be gone by now if both are being destroyed together.
  if (rewardCard) rewardCard->FlippedToFrontComplete.Remove<&CaseOpeningModule::OnCardFlipComplete>(this);
}

// ---- one card after another: OnCaseOpen, then for each card OnCardEjected, OnCardFlip and OnCardFlipComplete

void CaseOpeningModule::OnCaseOpen() {
  Data_Audio::sounds().UIRewardsChestInitialBurst()->Play();
  rewardCountContainer->object->SetActive(true);
  leaguePerksBadge->object->SetActive(ShouldShowLeaguePerks());
}

void CaseOpeningModule::OnCardEjected() {
  Data_Audio::sounds().UIRewardsCardFlyout()->Play();
  UpdateRewardCount();
  // Otherwise the new card, still face down, would lie beside the details of the previous one.
  for (const Ref<SceneObject> partOfPreviousCard : {infoPanelContainer->object, cardRarityBadge->object, carUnlockedMessage.Get()})
    partOfPreviousCard->SetActive(false);

  // Already the new reward: RevealNextCard raises the index before it asks for the ejection.
  rewardCard->Bind(Current());
  rewardCard->ShowNamePlate(!Current()->GetRewardableAs<DCar>());  // the panel shows the name of a car
  rewardCard->ShowBack();
  rewardCard->object->SetActive(true);

  const Ref<engine::RectTransform> cardRect = &RectOf(*rewardCard->object);
  Tween::CompleteAndKillAll(cardRect);  // ends the previous card's animation, so that the new card stops at the right place
  // From() animates from the given value to the present one: the card grows from a tenth of its
  // size and, in the next line, rises 320 units to its resting place.
  Tween::Scale(cardRect, .1f, .3f)->From()->SetEase(Ease::OutBack)->SetUnscaled();
  Tween::AnchorMoveY(cardRect, -320, .3f)->SetRelative()->From()->SetEase(Ease::OutCubic)->SetUnscaled();  // comes out of the case
  phase = Phase::ShowsCard;
}

static Row<DAudio> FlipSound(const RewardItemData& item) {
  auto& sounds = Data_Audio::sounds();
  // A car has its own sound whatever its rarity, so this is checked before the rarity.
  if (item.GetRewardableAs<DCar>()) return sounds.UIRewardsFlipCar();
  switch (item.Rewardable->rarity) {
    case eRarity::Common: return sounds.UIRewardsFlipCommon();
    case eRarity::Uncommon: return sounds.UIRewardsFlipUncommon();
    case eRarity::Rare: return sounds.UIRewardsFlipRare();
    case eRarity::Epic: return sounds.UIRewardsFlipEpic();
    case eRarity::Legendary: return sounds.UIRewardsFlipLegendary();
    default: return sounds.UIRewardsFlipGeneric();
  }
}

// Called by the animation when the card is out, or by OnButtonClick when a tap ends the ejection
// early.
void CaseOpeningModule::OnCardFlip() {
  phase = Phase::ShowsCard;  // normally set by OnCardEjected; repeated here so that an error there can't block the player
  FlipSound(*Current())->Play();
  rewardCard->FlipToFront();
  ShowInfo();
  tapHint->object->SetActive(true);
}
void CaseOpeningModule::OnCardFlipComplete() {
  // The turn can end after a further tap. The summary must then stay free of the message, and the
  // card is asked for its own data because rewardIndex may already be at the next reward.
  carUnlockedMessage->SetActive(phase != Phase::Summary && rewardCard->Data()->IsNewCar);
}

// ---- taps

bool CaseOpeningModule::ShowsLastCard() const {
  // Adding 1 to the index, rather than subtracting it from the size, keeps this right for an empty
  // list, where the unsigned size would wrap around. With 5 rewards, index 4 is the last.
  return rewardIndex + 1 >= rewardItems.size() && (!caseAnimation || caseAnimation->IsCaseIdle());
}

void CaseOpeningModule::OnButtonClick() {
  // Also protects the use of caseAnimation below: without one, OnOpen leaves before any card can
  // set this phase.
  if (phase != Phase::ShowsCard) return;
  Data_Audio::sounds().UIRewardsTap()->Play();
  // A tap during the ejection only turns the card over; it takes another tap to go on, so that no
  // card is passed unseen.
  const bool isCardComingOut = !caseAnimation->IsCaseIdle();
  if (isCardComingOut) {
    caseAnimation->SetCaseIdle();  // ends the ejection without its callback, which is called here
    OnCardFlip();
  } else if (ShowsLastCard()) StartSummaryMode();
  else RevealNextCard();
}

void CaseOpeningModule::RevealNextCard() {
  // Blocks taps until OnCardEjected. A quick second tap would otherwise raise the index again and
  // skip a reward.
  phase = Phase::AwaitsCard;
  ++rewardIndex;
  currencyRewardInfo->StopAnimations();
  tapHint->object->SetActive(false);
  Data_Audio::sounds().UIRewardsChestBurst()->Play();
  caseAnimation->SpitCardOut();
}

// ---- what is visible beside the card

void CaseOpeningModule::HideCard() {
  for (const Ref<SceneObject> part : {rewardCard->object, infoPanelContainer->object, rewardCountContainer->object, tapHint->object,
           leaguePerksBadge->object, cardRarityBadge->object, carUnlockedMessage.Get()})
    part->SetActive(false);
}

bool CaseOpeningModule::ShouldShowLeaguePerks() const {
  const Row<DCase> openedCase = PendingRewards::Current.openedCase;
  // Only cases from versus races get the bonus of a league. If no case is known, the percentage
  // alone decides.
  return leaguePerksBadge->PerksBonusPercentage() > 0 && (!openedCase || openedCase->caseOrigin == CaseOrigin::Versus);
}

void CaseOpeningModule::UpdateRewardCount() {
  // Leaves out the card that is coming out: the first of 5 shows 4, the last shows 0. The list
  // must not be empty, or the unsigned result would wrap around; OnOpen sees to that.
  rewardCount->SetText(std::to_string(rewardItems.size() - rewardIndex - 1));
  Tween::KillAll(rewardCountContainer);
  // The pulse ends at the scale found here. Without the reset, one stopped at 1.15 would leave the
  // counter enlarged for good.
  rewardCountContainer->SetLocalScale(1);
  Tween::Scale(rewardCountContainer, 1.3f, .2f)->From()->SetUnscaled();
}

void CaseOpeningModule::ShowInfo() {
  const Row<DCar> car = Current()->GetRewardableAs<DCar>();
  // A car and a currency have separate panels in the same container, so exactly one of them is
  // switched on.
  carRewardInfo->object->SetActive(car);
  currencyRewardInfo->object->SetActive(!car);
  cardRarityBadge->object->SetActive(car);
  if (car) {
    carRewardInfo->Bind(Current());
    cardRarityBadge->Bind(car);
    cardRarityBadge->Reveal();
  } else currencyRewardInfo->Bind(Current());
  infoPanelContainer->object->SetActive(true);
  // Ends the previous card's slide first, so that two animations don't move the same panel.
  CompleteAndKill(infoTween);
  infoTween = AnimationHelper::AnimateInPanel(
      &infoPanelContainer->rect, {.verticalDistance = -60, .callback = To<&CaseOpeningModule::AnimateInfo>(this)});
  infoTween->SetUnscaled();
}
void CaseOpeningModule::AnimateInfo() {
  // The slide may end after a tap has led to the next card or the summary, and the panel is hidden
  // by then.
  if (!infoPanelContainer->object->IsActive()) return;
  if (Current()->GetRewardableAs<DCar>()) return carRewardInfo->Animate();
  currencyRewardInfo->Animate();
  const Row<DCurrency> currency = Current()->GetRewardableAs<DCurrency>();
  if (currency) UpdateHeaderMoney(currency->currencyType);
}

// Updates the cash or gold in the header, which otherwise keeps its old values, so that it doesn't reveal the next cards.
void CaseOpeningModule::UpdateHeaderMoney(eCurrencyType currency) {
  // Lifts the hold just for this update and renews it at once, so that OnClose still finds one to
  // end. If cash is shown first, the gold keeps its old value until its own card.
  UI::Header::EndHold();
  UI::Header::UpdateMoney(/*updateCash=*/currency == eCurrencyType::Cash, /*updateGold=*/currency == eCurrencyType::Gold);
  UI::Header::BeginHold();
}
