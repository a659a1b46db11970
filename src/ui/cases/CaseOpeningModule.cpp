#include "ui/cases/CaseOpeningModule.h"
#include "data/sheets/audio/sounds.h"
#include "data/sheets/common/Tracking.h"
#include "data/sheets/ui/Copy.h"
#include "data/store/DCurrency.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "profile/UserData.h"
#include "services/AnalyticsUtilities.h"
#include "ui/framework/AnimationHelper.h"
#include "ui/framework/UIScreenManager.h"
#include "ui/results/RewardsScreen.h"
#include "ui/widgets/StringHelpers.h"

using namespace engine;
using UI::RewardItem, UI::RewardItemData;

REGISTER(CaseOpeningModule);

void CaseOpeningModule::Declare(Declaration& d) {
  UIModule::Declare(d);
  FIELD(rewardCard); FIELD(summaryCardToClone); FIELD(infoPanel); FIELD(headline); FIELD(infoTitle); FIELD(infoAmount); FIELD(infoNote); FIELD(rewardCount);
  FIELD(summaryContainer); FIELD(tapHint); FIELD(summaryNextButton);
  CALL(OnButtonClick); CALL(OnSummaryNextClick);
}

// Currencies first, then cards of cars that the player has, new ones last; among them the rarest last.
static bool ComesBefore(const RewardItem& a, const RewardItem& b) {
  auto order = [](const RewardItemData& item) { return std::tuple(item.Rewardable->rewardType, item.IsNewCar, item.Rewardable->rarity); };
  return order(*a) < order(*b);
}

void CaseOpeningModule::SetData(Shared<RewardData> rewards, Row<DVersusBonus>) {
  rewardItems.clear(), rewardIndex = 0;
  for (auto& [reward, amount] : rewards->AllRewards()) {
    if (amount < 1) continue;
    const Row<DCar> car = dynamic_cast<DCar*>(reward.Get());
    rewardItems.push_back(MakeShared<RewardItemData>(RewardItemData{reward, amount, car && std::ranges::count(rewards->NewCars(), car) > 0}));
  }
  std::ranges::stable_sort(rewardItems, &ComesBefore);
}

void CaseOpeningModule::OnOpen() {
  UIModule::OnOpen();
  canSkip = isSummary = false;
  ClearSummary();
  for (const Ref<SceneObject> part : {rewardCard->object, infoPanel->object, rewardCount->object, summaryContainer->object, summaryNextButton->object, tapHint->object})
    part->SetActive(false);
  const Row<DCase> of = RewardsScreen::RewardCase();
  headline->SetText(of ? of->GetCopyText() : "");
  if (rewardItems.empty() || !caseAnimation) return OnSummaryNextClick();
  if (of) {
    caseAnimation->SetCase(*of);
    Analytics::Utilities::TYPE = std::string(EnumNames<eCaseType>::Of(of->caseType));
    Data_Common::Tracking().Event_Metric_Case_Open()->LogEvent({});
    Analytics::Utilities::TYPE.clear();
  }
  caseAnimation->OnCaseOpen = To<&CaseOpeningModule::AtCaseOpen>(this);
  caseAnimation->OnSpitCard = To<&CaseOpeningModule::AtCardSpat>(this);
  caseAnimation->OnFlipCard = To<&CaseOpeningModule::AtCardFlip>(this);
  caseAnimation->OpenCase();
  Data_Audio::sounds().UIRewardsChestOpen()->Play();
}

void CaseOpeningModule::OnClose() {
  UIModule::OnClose();
  Data_Audio::sounds().UIRewardsCoinLoop()->Stop();
}

// ---- card by card

void CaseOpeningModule::AtCaseOpen() {
  Data_Audio::sounds().UIRewardsChestInitialBurst()->Play();
  rewardCount->object->SetActive(true);
}

void CaseOpeningModule::AtCardSpat() {
  if (isSummary) return;
  Data_Audio::sounds().UIRewardsCardFlyout()->Play();
  infoPanel->object->SetActive(false);
  rewardCard->Unbind();
  rewardCard->Bind(Current());
  rewardCard->ShowBack();
  rewardCard->object->SetActive(true);
  const Ref<engine::RectTransform> card = &RectOf(*rewardCard->object);
  Tween::KillAll(card);
  card->SetLocalScale(1.f);
  Tween::Scale(card, .1f, .3f)->From()->SetEase(Ease::OutBack)->SetUnscaled();
  Tween::AnchorMoveY(card, -320, .3f)->SetRelative()->From()->SetEase(Ease::OutCubic)->SetUnscaled();      // out of the case
  rewardCount->SetText(std::to_string(rewardItems.size() - rewardIndex - 1));
  canSkip = true;
}

static Row<DAudio> FlipSound(const RewardItemData& item) {
  auto& sounds = Data_Audio::sounds();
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

void CaseOpeningModule::AtCardFlip() {
  if (isSummary) return;
  FlipSound(*Current())->Play();
  rewardCard->FlipToFront();
  ShowInfo();
  tapHint->object->SetActive(true);
}

// What the player has already holds the reward: the panel counts up to it.
void CaseOpeningModule::ShowInfo() {
  auto& copy = Data_UI::Copy();
  UserData& user = Storage::User();
  const RewardItemData& item = *Current();
  Kill(counting);
  infoPanel->object->SetActive(true);
  AnimationHelper::AnimateInPanel(&infoPanel->rect, 0, -60)->SetUnscaled();
  infoNote->SetText("");
  if (const Row<DCurrency> currency = item.GetRewardableAs<DCurrency>()) {
    const bool isGold = currency->currencyType == eCurrencyType::Gold;
    const int now = isGold ? user.Gold() : user.Cash();
    infoTitle->SetText((isGold ? copy.Rewards_Your_Gold() : copy.Rewards_Your_Cash())->copy());
    counting = AnimationHelper::AnimateNumber(infoAmount, std::max(now - item.Amount, 0), now, false, std::clamp(float(item.Amount) / 1500, .3f, 2.f));
  } else if (const Row<DCar> car = item.GetRewardableAs<DCar>()) {
    infoTitle->SetText(car->GetNameOfManufacturer());
    infoAmount->SetText("x" + StringHelpers::FormatValueCommas(item.Amount));
    infoNote->SetText(item.IsNewCar ? copy.CarReveal_NewCar()->copy() : car->GetRarityName());
    infoNote->SetColor(car->GetRarityColor());
  }
}

void CaseOpeningModule::OnButtonClick() {
  if (!canSkip || isSummary) return;
  if (!caseAnimation->IsCaseIdle()) {                  // the card is still on its way
    caseAnimation->SetCaseIdle();
    return AtCardFlip();
  }
  Data_Audio::sounds().UIRewardsCoinLoop()->Stop();
  if (rewardIndex + 1 >= rewardItems.size()) return StartSummaryMode();
  canSkip = false;
  ++rewardIndex;
  tapHint->object->SetActive(false);
  Data_Audio::sounds().UIRewardsChestBurst()->Play();
  caseAnimation->SpitCardOut();
}

// ---- all of them

void CaseOpeningModule::ClearSummary() {
  summaryCardToClone->object->SetActive(false);
  for (auto& card : summaryCards) card->object->Destroy();
  summaryCards.clear();
}

void CaseOpeningModule::StartSummaryMode() {
  isSummary = true;
  caseAnimation->SetCaseIdle();
  Data_Audio::sounds().UIRewardsSummary()->Play();
  for (const Ref<SceneObject> part : {rewardCard->object, infoPanel->object, rewardCount->object, tapHint->object}) part->SetActive(false);
  summaryContainer->object->SetActive(true);
  for (size_t i = 0; i < std::min(rewardItems.size(), MaxRewardsDisplayedInSummary); ++i) {
    const Ref<SceneObject> cell = summaryCardToClone->object->Copy(summaryCardToClone->object->Parent());
    cell->SetActive(true);
    summaryCards.push_back(cell->Get<UI::RewardCardView2D>());
    summaryCards.back()->Bind(rewardItems[i]);
    Tween::Scale(cell->Transform(), 0, .3f)->From()->SetEase(Ease::OutBack)->SetDelay(.06f * float(i))->SetUnscaled();
  }
  summaryNextButton->object->SetActive(true);
  summaryNextButton->PlayRevealAnimation();
}

void CaseOpeningModule::OnSummaryNextClick() {
  RewardsScreen::SetupRewards(nullptr, true);
  if (const Ref<RewardsScreen> screen = UIScreenManager::GetCurrentScreenInstance<RewardsScreen>()) screen->HandleNextButton();
}
