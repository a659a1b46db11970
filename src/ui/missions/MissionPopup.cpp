#include "ui/missions/MissionPopup.h"
#include "core/QuonLog.h"
#include "core/UnbiasedTime.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/profile/Profile.h"
#include "game/profile/UserData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/services/AnalyticsUtilities.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/cases/CaseInfoTooltip.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/home/Header.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/MainNav.h"
#include "ui/missions/SkipPopup.h"

using namespace engine;

namespace UI::Popups {

REGISTER(MissionPopup);

void MissionPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(missionItem);
  FIELD(missionsTimerContainer);
  FIELD(missionsTimerText);
  FIELD(nextMissionItem);
  FIELD(nextMissionText);
  FIELD(giftsTimerContainer);
  FIELD(giftsTimerText);
  FIELD(objectiveText);
  FIELD(missionCaseImage);
  FIELD(missionCaseClaimGlow);
  FIELD(scroller);
  FIELD(missionCaseProgressBar);
  FIELD(missionCaseClaimButton);
  FIELD(giftItems);
  FIELD(rewardCardContainer);
  FIELD(rewardCard);
  CALL(OnClaimMissionCasePressed);
  CALL(ButtonClose);
}

Ref<MissionPopup> MissionPopup::ShowMissionsPopup(ClosedCallback closed) {
  const Ref<MissionPopup> popup = UIPopupManager::CreatePopup<MissionPopup>(UIPopupType::Missions);
  if (!popup) return CouldNotCreatePopup(closed);
  popup->rewardCardContainer->object->SetActive(false);
  popup->missionItem->object->SetActive(false);
  popup->nextMissionItem->SetActive(false);
  Storage::User().ProgressData().currentMission = nullptr;
  // Called when the player closes the board, or starts a race from it.
  popup->OnInitialise(To(popup.Get(), [closed](Ref<UIPopupBase> closedPopup) {
    Missions().SetMissionsAsSeen();
    closed(closedPopup);
  }));
  popup->SetupMissionCase();
  popup->RefreshDailyGifts();
  popup->RefreshAllMissionItems();
  Missions().SetMissionsAsSeen();
  ConversationPopup::CloseFingerPopup();
  return popup;
}

void MissionPopup::ButtonClose() {
  Track("Close", {});
  ClosePopup();
}

void MissionPopup::OnPopupClosed() {
  CaseInfoTooltipManager::Hide();
  ConversationPopup::CloseFingerPopup();
  UIPopupBase::OnPopupClosed();
}
void MissionPopup::AtDestruction() {
  for (auto& timer : {missionsTimer, nextMissionTimer, giftsTimer}) CountdownTimersManager::RemoveTimer(timer);
  Assets::UnloadResourcesTexture(missionCaseImage);
  UIPopupBase::AtDestruction();
}

// ---- the list

void MissionPopup::RefreshAllMissionItems() { Missions().UpdateMissions(To<&MissionPopup::OnUpdateMissionsServerComplete>(this)); }

void MissionPopup::OnUpdateMissionsServerComplete(Row<DServerCall> item, int error) {
  if (error != ErrorCode::NO_ERROR) return ShowUnhandledError(item, error);
  if (!IsDestroyed()) ShowMissions();
}

MissionPopup::Item MissionPopup::AddItem() {
  const Item item = items.emplace_back(missionItem->object->Copy(missionItem->object->Parent())->Get<MissionItem>());
  item->onPressedCallback = To<&MissionPopup::OnMissionSelected>(this);
  item->onSkipCallback = To<&MissionPopup::SkipMission>(this);
  return item;
}
MissionPopup::Item MissionPopup::FindOrAddItem(const Mission& mission) {
  for (auto& item : items)  // except the skipped item, whose mission's record now contains the next mission
    if (item != skippedMissionItem && item->object->IsSwitchedOn() && item->MissionId() == mission->Mission()->id) return item;
  if (mission->IsClaimed()) return nullptr;
  if (const Item skippedItem = std::exchange(skippedMissionItem, nullptr)) {
    skippedItem->AnimateComesFromLeft();
    return skippedItem;
  }
  const auto freeItem = std::ranges::find_if(items, [](const Item& item) { return !item->object->IsSwitchedOn(); });
  const Item item = freeItem == items.end() ? AddItem() : *freeItem;
  item->object->SetActive(true);
  item->AnimateFadeIn();
  return item;
}

void MissionPopup::ShowMissions() {
  std::vector<Item> shownItems;
  for (const Mission& mission : Missions().GetMissions())
    if (const Item item = mission ? FindOrAddItem(mission) : nullptr) {
      item->SetData(mission);
      shownItems.push_back(item);
    }
  for (auto& item : items)
    if (std::ranges::find(shownItems, item) == shownItems.end()) item->object->SetActive(false);
  const int64_t refreshTime = Missions().MissionsRefresh();
  const bool areMoreComing = UnbiasedTime::Now() < refreshTime;
  missionsTimerContainer->SetActive(areMoreComing);
  nextMissionItem->SetActive(areMoreComing && Missions().ActiveMissions() < Missions().TotalAllowedMissions());
  nextMissionItem->SetAsLastSibling();
  for (auto& timer : {missionsTimer, nextMissionTimer}) CountdownTimersManager::RemoveTimer(timer);
  if (!areMoreComing) return;
  CountdownTimersManager::SetTimer(
      missionsTimer, refreshTime, {.label = missionsTimerText, .onTimerExpired = To<&MissionPopup::RefreshAllMissionItems>(this)});
  CountdownTimersManager::SetTimer(nextMissionTimer, refreshTime, {.label = nextMissionText});
}

// ---- starting a mission

void MissionPopup::OnMissionSelected(Item item) {
  if (pendingMission || !item->Mission() || item->Mission()->IsClaimed()) return;
  const bool isComplete = item->Mission()->IsComplete();
  Track("Press", isComplete ? std::vector<std::string>{"Claim", item->MissionId()} : std::vector{item->MissionId()});
  if (isComplete) ClaimMission(item);
  else SetupMissionStart(item->Mission());
}

void MissionPopup::SetupMissionStart(const Mission& mission) {
  using Type = DMission::eMissionType;
  const Row<DMission> row = mission->Mission();
  UserProgressData& progress = Storage::User().ProgressData();
  if (row->MissionType == Type::RaceMission) {
    row->SetMissionParameters(mission);
    progress.currentMission = mission;
    row->race->SetAsCurrentRace();
    row->ShowCarSelectAndStartRace(row->race);
  } else if (row->MissionType == Type::GameModeMission) {
    const Row<DGameMode> mode = mission->RestrictedGameMode();
    if (!mode) return QuonLog::LogError("Cannot find Misison game mode: " + row->gameMode);
    progress.currentMission = mission;
    // The board's caller then opens that mode.
    if (mode->GameMode() == eGameMode::Challenge || mode->GameMode() == eGameMode::Versus) ClosePopup();
  } else {
    ClosePopup();
    const bool isAboutCars =
        row->condition == DMission::eGoalCondition::UpgradeCar || row->condition == DMission::eGoalCondition::CustomiseCar;
    if (const Ref<HomeScreen> home = isAboutCars ? UIScreenManager::GetCurrentScreenInstance<HomeScreen>() : nullptr;
        home && home->mainNav)
      home->mainNav->SetIndex(MainNavModules::Garage, Transition::Animated);
  }
}

// ---- claiming a mission

void MissionPopup::ClaimMission(Item item) {
  Data_Audio::sounds().UIGoalsClaim()->Play();
  pendingMission = item->Mission();
  pendingMissionItem = item;
  pendingReward = {.gold = pendingMission->GetGoldAmount(),
      .stars = pendingMission->GetStarsAmount(),
      .cards = pendingMission->GetCardsAmount(),
      .missionId = item->MissionId()};
  if (pendingReward.cards > 0) pendingReward.card = pendingMission->GetCardType();
  Spinner::Show();
  Missions().ClaimMission(
      pendingMission, Header::HoldUpdates(Header::Until::CoinsLanded, To<&MissionPopup::OnMissionClaimed>(this)));
}

void MissionPopup::ShowWonStarsAndCard(Ref<Transform> origin) {
  if (pendingReward.stars > 0)
    Header::CurrencyShower(eCurrencyType::Star, pendingReward.stars,
        {.start = origin,
            .end = &missionCaseProgressBar->rect,
            .showOverPopup = true,
            .withTextAnimation = true,
            .delay = .6f,
            .OnCoinReachedDestination = To<&MissionPopup::OnStarCoinReachedStarBar>(this)});
  const bool hasCoins = pendingReward.gold > 0 || pendingReward.stars > 0;
  const float cardDelay = hasCoins ? 2 : 0;  // s; the card appears once the coins have flown
  if (pendingReward.cards > 0 && pendingReward.card) AnimateSingleCardClaim(pendingReward.card, pendingReward.cards, cardDelay);
}

void MissionPopup::OnMissionClaimed(Row<DServerCall> item, int error) {
  Spinner::Hide();
  pendingMission = nullptr;  // whatever the answer, so that the player can try again after a failure
  const Item claimedItem = std::exchange(pendingMissionItem, nullptr);
  if (error != ErrorCode::NO_ERROR) {
    if (error == ErrorCode::MISSIONS_UNKNOWN_CHARACTER)
      Missions().UpdateMissions(To<&MissionPopup::OnUpdateMissionsServerComplete>(this), {.forceRefresh = true});
    return ShowUnhandledError(item, error);
  }
  const int gold = pendingReward.gold;
  const Ref<Transform> origin = claimedItem ? Ref<Transform>(claimedItem->Rewards()) : nullptr;
  if (gold > 0)
    Header::CurrencyShower(eCurrencyType::Gold, gold, {.start = origin, .showOverPopup = true, .withTextAnimation = true});
  Track("Claim", {pendingReward.missionId});
  TrackReward(gold);
  if (IsDestroyed()) return;
  ShowWonStarsAndCard(origin);
  if (!claimedItem) return;
  ++leavingCount;
  FreezeList(true);
  claimedItem->AnimateDisappear(To(this, [this, claimedItem] { CloseGap(claimedItem); }));
}

void MissionPopup::FreezeList(bool freeze) {
  missionItem->object->Parent()->Get<VerticalLayout>()->SetEnabled(!freeze);
  scroller->SetEnabled(!freeze);
}

void MissionPopup::CloseGap(Item removedItem) {
  constexpr float duration = .25f;  // s
  const Ref<SceneObject> list = missionItem->object->Parent();
  const float removedY = removedItem->rect.AnchoredPosition().y;
  const float height = removedItem->rect.Height() + list->Get<VerticalLayout>()->Spacing();
  for (auto& entry : list->Children()) {
    const Ref<engine::RectTransform> rect = &RectOf(*entry);
    if (entry->IsSwitchedOn() && rect->AnchoredPosition().y < removedY)
      Tween::AnchorMoveY(rect, rect->AnchoredPosition().y + height, duration)->SetUnscaled();
  }
  Tween::Delay(duration, To(this, [this] {
    --leavingCount;
    if (leavingCount > 0) return;  // the last one updates the layout
    FreezeList(false);
    RefreshAllMissionItems();
  }))->SetUnscaled();
}

// ---- skipping a mission

void MissionPopup::SkipMission(Item item) {
  if (pendingMission || !item->Mission()) return;
  Track("Press", {"Skip", item->MissionId()});
  pendingMissionItem = item;
  SkipPopup::ShowSkipPopup(item->Mission(), To<&MissionPopup::OnMissionSkipPopupClosed>(this));
}
void MissionPopup::OnMissionSkipPopupClosed(Ref<UIPopupBase> popup) {
  const Item item = std::exchange(pendingMissionItem, nullptr);
  if (IsDestroyed() || !item || !popup.As<SkipPopup>() || !popup.As<SkipPopup>()->DidSkipRace) return;
  Track("Skip", {item->MissionId()});
  skippedMissionItem = item;
  item->AnimateGoRight(To<&MissionPopup::RefreshAllMissionItems>(this));
}

void MissionPopup::Track(const std::string& action, const std::vector<std::string>& labels) {
  Data_Common::Tracking().Event_Race()->LogEvent({.category = {"Missions"}, .action = {action}, .label = labels});
}
void MissionPopup::TrackReward(int gold) {
  using Analytics::Utilities;
  Utilities::ClearTransactionCounts();
  Utilities::TRANSACTION_GOLD = gold;
  Utilities::TYPE = "Claim Mission";
  Data_Common::Tracking().Event_Metric_Mission_Reward()->LogEvent({.label = {"Gold"}});
  Utilities::ClearTransactionCounts();
}

}  // namespace UI::Popups
