/*
 * Fills the case and gift sections from the profile, sends claims to the server, and shows what
 * was won. Both claims take the same path: the press shows the spinner, the callback hides it, and
 * a success then presents the reward. The star bar lags behind the profile on purpose and catches
 * up while stars fly in. Won cards share one container, and so wait in wonCards for their turn.
 */
#include "core/UnbiasedTime.h"
#include "engine/animation/Sequence.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/common/CaseNames.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGiftsData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/AnimationHelper.h"
#include "toolkit/framework/Spinner.h"
#include "ui/cases/CaseInfoTooltip.h"
#include "ui/home/Header.h"
#include "ui/missions/MissionPopup.h"

using namespace engine;

namespace UI::Popups {

static UserGiftsData& Gifts() { return Storage::User().GiftsData(); }

// ---- the case for stars

static Color GlowColor(const DCase& dCase) {
  auto& names = Data_Common::CaseNames();
  if (dCase.caseName == names.Missions_Legendary()) return DRewardable::GetRarityColor(eRarity::Legendary);
  if (dCase.caseName == names.Missions_Epic()) return DRewardable::GetRarityColor(eRarity::Epic);
  return DRewardable::GetRarityColor(eRarity::Rare);
}

void MissionPopup::SetupMissionCase() {
  const Row<DCase> nextCase = Cases().GetNextMissionCase();
  const bool isClaimable = Cases().IsMissionCaseClaimable();
  // The button still has the state of the previous call here. Read after the SetActive below, it
  // would equal isClaimable, and the reveal would never play.
  const bool wasClaimable = missionCaseClaimButton->object->IsSwitchedOn();
  Assets::UnloadResourcesTexture(missionCaseImage);
  missionCaseImage->SetTexture(nextCase->GetTexture());
  missionCaseClaimGlow->object->SetActive(isClaimable);
  missionCaseClaimGlow->SetColor(GlowColor(*nextCase));
  missionCaseClaimButton->object->SetActive(isClaimable);
  if (isClaimable && !wasClaimable) {  // otherwise only the number of stars has changed
    AnimationHelper::AnimateScale(&missionCaseImage->rect, 1.05f);
    Tween::Fade(missionCaseClaimGlow, 0, .3f)->From()->SetUnscaled();  // From: starts at 0 and ends at the present opacity
    missionCaseClaimButton->PlayRevealAnimation();
  }
  missionCaseProgressBar->object->SetActive(!isClaimable);
  objectiveText->object->SetActive(!isClaimable);
  missionCaseProgressBar->Setup(float(Cases().GetNextMissionCaseStars()));
  missionCaseProgressBar->SetProgress(float(Storage::User().Stars()));
}

// Called for each star that flies to the bar.
void MissionPopup::OnStarCoinReachedStarBar(CurrencyShowerController::CoinData coin) {
  if (IsDestroyed()) return;  // the popup may have been closed since the star took off
  // Adds at most what is missing, since an overlapping claim may have filled the bar already.
  const int missing = Storage::User().Stars() - int(missionCaseProgressBar->GetValue());
  // Example: with 12 stars in the profile and the bar at 10, a coin worth 5 adds only 2. If the
  // bar is already at or above the profile, nothing is added. The value of a coin must not be
  // negative, since std::clamp needs an upper bound of at least 0.
  missionCaseProgressBar->BounceIncrement(std::clamp(missing, 0, coin.coinValue), /*withFlash=*/false);
  if (!coin.lastCoin) return;
  Data_Audio::sounds().UIGameCompleteStarSmash()->Play();
  // Moves to the exact total, whatever the single coins have added. The setup runs only after
  // that, so the claim button appears once the bar has arrived.
  missionCaseProgressBar->AnimateToValue(
      float(Storage::User().Stars()), To<&MissionPopup::SetupMissionCase>(this), /*overrideAnimDuration=*/.35f);
}

// The whole picture of the case is a button. If the case can't be claimed yet, it shows what the case contains.
void MissionPopup::OnClaimMissionCasePressed() {
  Track("Press", {"Claim", "Mission Case"});
  if (!Cases().IsMissionCaseClaimable()) {
    const engine::RectTransform& imageRect = missionCaseImage->rect;
    const Vector3 bottomCenter = imageRect.TransformPoint(Vector3(imageRect.Rect().At({.5f, 0}), 0));
    CaseInfoTooltipManager::Show(*Cases().GetNextMissionCase(), bottomCenter, object, CaseInfoTooltip::Direction::Down);
    return;
  }
  Spinner::Show();
  Cases().SetMissionCaseAsPending(To<&MissionPopup::OnMissionCaseClaimed>(this));
}
void MissionPopup::OnMissionCaseClaimed(Row<DServerCall>, int error) {
  Spinner::Hide();
  if (error != ErrorCode::SUCCESS) return;  // UserCaseData has already reported the error
  Track("Claim", {"Mission Case"});
  Cases().GoToCaseRevealScreenForPendingCases();
}

// ---- gifts

void MissionPopup::RefreshDailyGifts() {
  // If the reset time has passed while the countdown is still flagged, this is false, and the
  // gifts are shown instead of the timer.
  const bool isWaitingForReset = Gifts().IsResetCountingDown() && UnbiasedTime::Now() < Gifts().TimeGiftsReset();
  giftsTimerContainer->SetActive(isWaitingForReset);
  // Removed in either case, so that repeated refreshes don't pile up timers, and none is left when
  // there is nothing to wait for.
  CountdownTimersManager::RemoveTimer(giftsTimer);
  if (isWaitingForReset)
    CountdownTimersManager::SetTimer(giftsTimer, Gifts().TimeGiftsReset(),
        {.label = giftsTimerText, .onTimerExpired = To<&MissionPopup::OnGiftsTimerExpired>(this)});
  for (size_t i = 0; i < giftItems.size(); ++i)
    giftItems[i]->Init(isWaitingForReset ? nullptr : Gifts().CurrentGifts(), int(i), To<&MissionPopup::OnFreeGiftPressed>(this));
}
void MissionPopup::OnGiftsTimerExpired() {
  Gifts().RefreshFreeGiftsIfRequired(To(this, [this](Row<DServerCall>, int) {
    if (!IsDestroyed()) RefreshDailyGifts();
  }));
}

void MissionPopup::OnFreeGiftPressed(int slot) {
  const Row<DFreeGift> gift = Gifts().CurrentGifts();
  if (!gift) return;
  Track("Press", {"Daily Gift", gift->id});
  // Keeps the gift that was pressed, since CurrentGifts may return another one by the time the
  // server answers.
  const delegateLoaded onAnswer(this, [this, gift, slot](Row<DServerCall> call, int error) {
    Spinner::Hide();
    // Runs even if the popup is gone by now, since claimed money or a case still has to be shown.
    // OnFreeGiftClaimed tests IsDestroyed itself where it needs widgets.
    if (error == ErrorCode::SUCCESS) OnFreeGiftClaimed(*gift, slot);
    else ShowUnhandledError(call, error);
    if (!IsDestroyed()) RefreshDailyGifts();
  });
  Spinner::Show();
  Gifts().ClaimFreeGift(slot, Header::HoldUpdates(Header::Until::CoinsLanded, onAnswer));
}

// Shows the claimed gift, which is money, a case or cards.
void MissionPopup::OnFreeGiftClaimed(DFreeGift& gift, int slot) {
  Track("Claim", {"Daily Gift", gift.id});
  if (gift.IsCurrencyGift(slot)) {
    const Ref<Transform> origin = IsDestroyed() ? nullptr : Ref<Transform>(giftItems.at(size_t(slot))->RectTransform());
    Header::CurrencyShower(
        gift.GetCurrencyType(slot), gift.GetGiftAmount(slot), {.start = origin, .showOverPopup = true, .withTextAnimation = true});
  }
  if (gift.IsCaseGift(slot)) Cases().GoToCaseRevealScreenForPendingCases();
  if (gift.IsCardGift(slot) && gift.GetGeneratedCardReward()) {
    if (!IsDestroyed()) AnimateSingleCardClaim(gift.GetGeneratedCardReward(), gift.GetGiftAmount(slot));
    // Cleared even if the popup is gone and the card wasn't shown, but only after the queue has
    // received it.
    gift.ClearGeneratedCardReward();
  }
}

// ---- cards that were won

void MissionPopup::AnimateSingleCardClaim(Row<DRewardable> reward, int amount, float delay) {
  // The card being shown stays at the front until it has been seen. A size of 1 therefore means
  // that nothing was on show, while a second card makes it 2 and waits.
  wonCards.push_back(MakeShared<RewardItemData>(RewardItemData{reward, amount}));
  if (wonCards.size() == 1) ShowWonCard(delay);  // otherwise OnWonCardSeen shows it, without a delay
}

// Needs at least one card in wonCards. After the delay, a card takes 2 s: .25 to grow, 1.5 to be
// read and .25 to fade.
void MissionPopup::ShowWonCard(float delay) {
  rewardCard->Bind(wonCards.front());
  const Ref<engine::RectTransform> cardRect = &rewardCardContainer->rect;
  rewardCardContainer->object->SetActive(true);
  // The previous card has left the container faded out. The scale of 0 hides the new card during
  // the delay.
  rewardCardContainer->SetAlpha(1);
  cardRect->SetLocalScale(0);
  const Ref<Sequence> sequence = Sequence::Create();
  sequence->AppendInterval(delay);
  sequence->Append(Tween::Scale(cardRect, 1, .25f));
  sequence->AppendCallback(To<&RewardCardView2D::PlayReveal>(rewardCard.Get()));
  sequence->AppendInterval(1.5f);
  sequence->Append(Tween::Fade(rewardCardContainer, 0, .25f));
  sequence->SetUnscaled()->SetTarget(rewardCardContainer)->OnComplete(To<&MissionPopup::OnWonCardSeen>(this));
}
void MissionPopup::OnWonCardSeen() {
  rewardCardContainer->object->SetActive(false);
  wonCards.pop_front();
  if (!wonCards.empty()) ShowWonCard();
}

}  // namespace UI::Popups
