/*
 * Runs the missions board: it lists the missions, starts, claims or skips them, and counts down to
 * the next ones. RefreshAllMissionItems requests the missions, and its answer rebuilds the list
 * through ShowMissions; opening the board, an expired timer, a skip and a finished claim all take
 * this path. A claim runs from ClaimMission through OnMissionClaimed to CloseGap. Meanwhile,
 * pendingMission blocks further presses until the answer arrives, and leavingCount keeps the
 * layout frozen until the claimed items are gone. Answers can arrive after the board has been
 * destroyed, so the callbacks check for that before they touch its items.
 */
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
  // This item is only the template that AddItem copies, so it stays switched off itself.
  popup->missionItem->object->SetActive(false);
  popup->nextMissionItem->SetActive(false);
  // Forgets a mission chosen earlier; if the board is closed without a choice, no old mission is
  // taken for the current one.
  Storage::User().ProgressData().currentMission = nullptr;
  // Called when the player closes the board, or starts a race from it.
  popup->OnInitialise(To(popup.Get(), [closed](Ref<UIPopupBase> closedPopup) {
    Missions().SetMissionsAsSeen();
    closed(closedPopup);
  }));
  popup->SetupMissionCase();
  popup->RefreshDailyGifts();
  popup->RefreshAllMissionItems();
  Missions().SetMissionsAsSeen();  // repeated when the board closes, since new missions may arrive while it is open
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
  // The timers hold labels of this popup, and one of them calls back into it, so they mustn't
  // outlive it.
  for (auto& timer : {missionsTimer, nextMissionTimer, giftsTimer}) CountdownTimersManager::RemoveTimer(timer);
  Assets::UnloadResourcesTexture(missionCaseImage);
  UIPopupBase::AtDestruction();
}

// ---- the list

void MissionPopup::RefreshAllMissionItems() { Missions().UpdateMissions(To<&MissionPopup::OnUpdateMissionsServerComplete>(this)); }

// After a failure, the list stays as it was.
void MissionPopup::OnUpdateMissionsServerComplete(Row<DServerCall> item, int error) {
  if (error != ErrorCode::SUCCESS) return ShowUnhandledError(item, error);
  if (!IsDestroyed()) ShowMissions();
}

// The callbacks are set once for each copy and stay valid when it is reused, since they receive
// the item and read its mission at the time of the press.
MissionPopup::Item MissionPopup::AddItem() {
  const Item item = items.emplace_back(missionItem->object->Copy(missionItem->object->Parent())->Get<MissionItem>());
  item->onPressedCallback = To<&MissionPopup::OnMissionSelected>(this);
  item->onSkipCallback = To<&MissionPopup::SkipMission>(this);
  return item;
}

// Returns the first of these items that exists: the item that already shows the mission, the item of the skipped mission, an unused
// item. If there is none, adds an item. Returns null for claimed missions that no item shows.
MissionPopup::Item MissionPopup::FindOrAddItem(const Mission& mission) {
  // The skipped item is left out, since its mission's record now contains the next mission.
  for (auto& item : items)
    if (item != skippedMissionItem && item->object->IsSwitchedOn() && item->MissionId() == mission->Mission()->id) return item;
  // A claimed mission that is still shown was returned above; SetData then hides its item.
  if (mission->IsClaimed()) return nullptr;
  // The exchange clears the member, so only the first mission without an item of its own slides in
  // here; further new ones take unused items or copies.
  if (const Item skippedItem = std::exchange(skippedMissionItem, nullptr)) {
    skippedItem->AnimateComesFromLeft();
    return skippedItem;
  }
  const auto freeItem = std::ranges::find_if(items, [](const Item& candidate) { return !candidate->object->IsSwitchedOn(); });
  const Item item = freeItem == items.end() ? AddItem() : *freeItem;
  // Switched on at once, so that the next new mission in the same pass doesn't take this item for
  // an unused one.
  item->object->SetActive(true);
  item->AnimateFadeIn();
  return item;
}

// Items are matched first and switched off afterwards. If A, B and C are shown and the new list is
// A, C and D, then A and C keep their items, D gets an unused item or a copy because B's is still
// on, and B's is switched off at the end.
void MissionPopup::ShowMissions() {
  std::vector<Item> shownItems;
  for (const Mission& mission : Missions().GetMissions())
    if (const Item item = mission ? FindOrAddItem(mission) : nullptr) {
      // Must come before the next search, which compares the mission IDs stored in the items.
      item->SetData(mission);
      shownItems.push_back(item);
    }
  for (auto& item : items)
    if (std::ranges::find(shownItems, item) == shownItems.end()) item->object->SetActive(false);
  ShowNextRefresh();
}

void MissionPopup::ShowNextRefresh() {
  const int64_t refreshTime = Missions().MissionsRefresh();
  const bool areMoreComing = UnbiasedTime::Now() < refreshTime;
  missionsTimerContainer->SetActive(areMoreComing);
  // The placeholder for the next mission needs a free place as well: with 3 missions allowed, it
  // is shown for 2 active ones but not for 3.
  nextMissionItem->SetActive(areMoreComing && Missions().ActiveMissions() < Missions().TotalAllowedMissions());
  // Copies may have been added behind the placeholder since the last call, so it is moved to the
  // end again.
  nextMissionItem->SetAsLastSibling();
  // Comes before the return, so that no old countdown goes on when no more missions are due.
  for (auto& timer : {missionsTimer, nextMissionTimer}) CountdownTimersManager::RemoveTimer(timer);
  if (!areMoreComing) return;
  CountdownTimersManager::SetTimer(
      missionsTimer, refreshTime, {.label = missionsTimerText, .onTimerExpired = To<&MissionPopup::RefreshAllMissionItems>(this)});
  // Runs to the same time as the timer above, but without a callback, so that the list is
  // requested once and not twice.
  CountdownTimersManager::SetTimer(nextMissionTimer, refreshTime, {.label = nextMissionText});
}

// ---- starting a mission

void MissionPopup::OnMissionSelected(Item item) {
  // While a claim waits for its answer, other missions can't be started or claimed either.
  if (pendingMission || !item->Mission() || item->Mission()->IsClaimed()) return;
  const bool isComplete = item->Mission()->IsComplete();
  std::vector<std::string> labels{item->MissionId()};
  // A press on a completed mission is logged as "Claim" followed by the mission's ID, on any other
  // with the ID alone.
  if (isComplete) labels.insert(labels.begin(), "Claim");
  Track("Press", labels);
  if (isComplete) ClaimMission(item);
  else SetupMissionStart(item->Mission());
}

void MissionPopup::SetupMissionStart(const Mission& mission) {
  switch (mission->Mission()->MissionType) {
    case DMission::eMissionType::RaceMission: return StartRaceOf(mission);
    case DMission::eMissionType::GameModeMission: return LeadToGameModeOf(mission);
    default: return LeadToGoalOf(*mission->Mission());
  }
}

// The mission's parameters, the current mission and the current race are all in place before the
// car selection opens, as that leads on to the race.
void MissionPopup::StartRaceOf(const Mission& mission) {
  const Row<DMission> row = mission->Mission();
  row->SetMissionParameters(mission);
  Storage::User().ProgressData().currentMission = mission;
  row->race->SetAsCurrentRace();
  row->ShowCarSelectAndStartRace(row->race);
}

void MissionPopup::LeadToGameModeOf(const Mission& mission) {
  const Row<DGameMode> mode = mission->RestrictedGameMode();
  // Leaves the board open and the current mission unchanged.
  if (!mode) return QuonLog::LogError("Cannot find Misison game mode: " + mission->Mission()->gameMode);
  // Must be set before the board closes, since closing it is what makes the button read the
  // mission. For other game modes the mission is set, but the board stays open.
  Storage::User().ProgressData().currentMission = mission;
  // RaceListMissionsButton opens the game mode of the current mission once the board is closed.
  if (mode->GameMode() == eGameMode::Challenge || mode->GameMode() == eGameMode::Versus) ClosePopup();
}

void MissionPopup::LeadToGoalOf(const DMission& row) {
  ClosePopup();
  const bool isAboutCars =
      row.condition == DMission::eGoalCondition::UpgradeCar || row.condition == DMission::eGoalCondition::CustomiseCar;
  // Null if another screen is open; then closing the board is all that happens.
  const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  if (isAboutCars && home) home->SelectTab(MainNavModules::Garage);
}

// ---- claiming a mission

void MissionPopup::ClaimMission(Item item) {
  Data_Audio::sounds().UIGoalsClaim()->Play();
  // Set before the request goes out, so that a second press can't claim the mission twice.
  pendingMission = item->Mission();
  // Takes a copy of everything the answer needs. OnMissionClaimed clears pendingMission and reads
  // the ID and the amounts from this copy alone.
  Claim claim{.item = item,
      .missionId = item->MissionId(),
      .gold = pendingMission->GetGoldAmount(),
      .stars = pendingMission->GetStarsAmount(),
      .cards = pendingMission->GetCardsAmount()};
  if (claim.cards > 0) claim.card = pendingMission->GetCardType();
  // Captures the claim by value, since the local one is gone when the answer arrives.
  const delegateLoaded onAnswer(this, [this, claim](Row<DServerCall> call, int error) { OnMissionClaimed(claim, call, error); });
  Spinner::Show();
  // The header holds back its updates until the coins have landed, so that the new balance doesn't
  // appear before they do.
  Missions().ClaimMission(pendingMission, Header::HoldUpdates(Header::Until::CoinsLanded, onAnswer));
}

void MissionPopup::ShowWonStarsAndCard(const Claim& claim) {
  constexpr float delayOfStars = .6f, delayOfCard = 2;  // s; gold comes first, and the card after all coins
  if (claim.stars > 0)
    Header::CurrencyShower(eCurrencyType::Star, claim.stars,
        {.start = claim.item->Rewards(),
            .end = &missionCaseProgressBar->rect,
            .showOverPopup = true,
            .withTextAnimation = true,
            .delay = delayOfStars,
            .OnCoinReachedDestination = To<&MissionPopup::OnStarCoinReachedStarBar>(this)});
  // The card waits only if coins are flying: with 100 gold and 1 card it appears after 2 s, with
  // the card alone at once.
  const bool hasCoins = claim.gold > 0 || claim.stars > 0;
  if (claim.cards > 0 && claim.card) AnimateSingleCardClaim(claim.card, claim.cards, hasCoins ? delayOfCard : 0);
}

// The order matters: the spinner, the lock, the error, the tracking and the gold are dealt with
// even if the board is gone, whereas everything after the check for destruction uses its items.
void MissionPopup::OnMissionClaimed(const Claim& claim, Row<DServerCall> call, int error) {
  Spinner::Hide();
  pendingMission = nullptr;  // also after a failure, so that the player can try again
  if (error != ErrorCode::SUCCESS) {
    if (error == ErrorCode::MISSIONS_UNKNOWN_CHARACTER)  // the server no longer knows the mission, so the list is out of date
      Missions().UpdateMissions(To<&MissionPopup::OnUpdateMissionsServerComplete>(this), {.forceRefresh = true});
    return ShowUnhandledError(call, error);
  }
  Track("Claim", {claim.missionId});
  TrackReward(claim.gold);

  // Gold flies to the header even if the board has been closed. Stars and cards are shown on the board.
  const Ref<Transform> origin = claim.item ? Ref<Transform>(claim.item->Rewards()) : nullptr;
  if (claim.gold > 0)
    Header::CurrencyShower(eCurrencyType::Gold, claim.gold, {.start = origin, .showOverPopup = true, .withTextAnimation = true});
  if (IsDestroyed()) return;
  ShowWonStarsAndCard(claim);

  // The list stays frozen until the last claimed item has disappeared, and CloseGap has moved the items below it up.
  ++leavingCount;
  // With the layout running, the items below would jump up as soon as the claimed one is switched
  // off. It stays off until CloseGap has moved them smoothly.
  FreezeList(true);
  claim.item->AnimateDisappear(To(this, [this, item = claim.item] { CloseGap(item); }));
}

void MissionPopup::FreezeList(bool freeze) {
  missionItem->object->Parent()->Get<VerticalLayout>()->SetEnabled(!freeze);
  scroller->SetEnabled(!freeze);
}

// Expects the removed item to be switched off already, as AnimateDisappear leaves it, so that it
// isn't moved itself. Its position can still be read.
void MissionPopup::CloseGap(Item removedItem) {
  constexpr float duration = .25f;  // s
  const Ref<SceneObject> list = missionItem->object->Parent();
  const float removedY = removedItem->rect.AnchoredPosition().y;
  // The distance includes the spacing. If the removed item is at y -300 and 200 high, with a
  // spacing of 20, the one below moves from -520 to -300, while one at -80 stays.
  const float height = removedItem->rect.Height() + list->Get<VerticalLayout>()->Spacing();
  // Goes through all children of the list, not just the mission items, so that whatever else is
  // shown below the gap moves up too.
  for (auto& entry : list->Children()) {
    const Ref<engine::RectTransform> rect = &RectOf(*entry);
    if (entry->IsSwitchedOn() && rect->AnchoredPosition().y < removedY)
      Tween::AnchorMoveY(rect, rect->AnchoredPosition().y + height, duration)->SetUnscaled();
  }
  // Waits exactly as long as the moves take. If a second mission is claimed while the first is
  // still leaving, the count goes from 2 to 1 here and the list stays frozen; the second call
  // brings it to 0, restores the layout and requests the missions.
  Tween::Delay(duration, To(this, [this] {
    --leavingCount;
    if (leavingCount > 0) return;  // the last item to disappear updates the layout
    FreezeList(false);
    RefreshAllMissionItems();
  }))->SetUnscaled();
}

// ---- skipping a mission

void MissionPopup::SkipMission(Item item) {
  if (pendingMission || !item->Mission()) return;
  const std::string id = item->MissionId();  // remembered, since the next mission replaces the skipped one in its record
  Track("Press", {"Skip", id});
  SkipPopup::ShowSkipPopup(item->Mission(), To(this, [this, item, id](Ref<UIPopupBase> popup) {
    const Ref<SkipPopup> skipPopup = popup.As<SkipPopup>();
    // Closing the popup without skipping changes nothing.
    if (IsDestroyed() || !skipPopup || !skipPopup->DidSkipRace()) return;
    Track("Skip", {id});
    // From now on FindOrAddItem doesn't match this item by its mission, but gives it to the next
    // new one. The list is requested only when the item has left on the right, so the new mission
    // can then come in from the left.
    skippedMissionItem = item;
    item->AnimateGoRight(To<&MissionPopup::RefreshAllMissionItems>(this));
  }));
}

// ---- tracking

void MissionPopup::Track(const std::string& action, const std::vector<std::string>& labels) {
  Data_Common::Tracking().Event_Race()->LogEvent({.category = {"Missions"}, .action = {action}, .label = labels});
}

void MissionPopup::TrackReward(int gold) {
  using Analytics::Utilities;  // LogEvent adds these values to the event
  // These values are shared by all events. They are cleared first so that no older counts are sent
  // along, and again afterwards so that this gold isn't added to the next event.
  Utilities::ClearTransactionCounts();
  Utilities::TRANSACTION_GOLD = gold;
  Utilities::TYPE = "Claim Mission";
  Data_Common::Tracking().Event_Metric_Mission_Reward()->LogEvent({.label = {"Gold"}});
  Utilities::ClearTransactionCounts();
  // The type is cleared separately, next to the counts.
  Utilities::TYPE.clear();
}

}  // namespace UI::Popups
