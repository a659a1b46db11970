// What RegularPlayer does between races: collects rewards, upgrades cars and buys things.
#include <algorithm>
#include <optional>
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/events/PrizeData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGiftsData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserStoreData.h"
#include "tests/player/LongTests.h"
#include "tests/player/RegularPlayer.h"

using namespace engine;

static UserData& User() { return Storage::User(); }

// Collecting comes first, because the rewards can bring the cash and cards that the upgrades use
// up.
void RegularPlayer::UseRewards() {
  CollectRewards();
  UpgradeCars();
}

// ---- rewards

void RegularPlayer::CollectRewards() {
  constexpr int maxRewards = 50;
  ClaimMissions();
  // Each round takes one step. Prizes are tried only if no step with a case succeeded. A claimed
  // prize may merely make a case pending, which a following round then opens. The limit ends the
  // loop if the server keeps granting rewards.
  for (int i = 0; i < maxRewards; ++i) {
    const bool mayHaveMore = OpenNextCase() || ClaimNextPrize();
    if (!mayHaveMore) break;
  }
  // Something can be left over either because the limit was reached or because a request failed,
  // which ends the loop as well.
  if (Cases().AreAnyInstantCasesPending() || User().IsLevelUpPending())
    report.news.push_back("FAILED: cases or levels without end");
}

void RegularPlayer::ClaimMissions() {
  for (const Mission& mission : Missions().GetAllUnclaimedMissions())
    Request("claiming a mission", [&](auto onAnswer) { Missions().ClaimMission(mission, onAnswer); });
  // Fetches the list after the claims, so that DriveMissions works with the missions that are now
  // in the slots.
  Request("getting missions", [](auto onAnswer) { Missions().UpdateMissions(onAnswer); });
}

// Returns the first slot that has a property, such as UserCaseData::IsSlotFilled.
static std::optional<int> FindCaseSlot(bool (UserCaseData::*hasProperty)(int slot) const) {
  for (int slot = 0; slot < UserCaseData::CaseSlotsMax; ++slot)
    if ((Cases().*hasProperty)(slot)) return slot;
  return std::nullopt;
}

// Takes the first possible step in a fixed order and returns whether it succeeded, so
// CollectRewards knows whether to call again. The order matters: claimable slots are emptied
// before a pending case needs one, and a waiting case is started only after that.
bool RegularPlayer::OpenNextCase() {
  UserCaseData& cases = Cases();
  // Each new level gives an instant case.
  if (User().IsLevelUpPending()) return Request("levelling up", [](auto onAnswer) { User().LevelUp(onAnswer); });
  if (const auto pending = cases.GetNextPendingInstantCase())
    return Request("opening an instant case", [&](auto onAnswer) { cases.ClaimInstantCase(pending, onAnswer); }) && DrawBonusCard();

  cases.ClearGeneratedCase();
  if (const auto slot = FindCaseSlot(&UserCaseData::IsSlotClaimable))
    return Request("opening a case", [&](auto onAnswer) { cases.AttemptToClaimSlot(*slot, onAnswer); }) && DrawBonusCard();
  if (const auto pending = cases.GetNextPendingSlotCase()) {
    // This is reached only if no slot is claimable, so a full row can't be cleared at the moment
    // and the excess cases are given up.
    if (cases.AreAllCaseSlotsFull())
      return Request("leaving a case", [&](auto onAnswer) { cases.DiscardExcessSlotCases(onAnswer); });
    return Request("putting a case into its slot", [&](auto onAnswer) { cases.SetCaseInSlot(pending, onAnswer); });
  }
  const auto filledSlot = FindCaseSlot(&UserCaseData::IsSlotFilled);
  // One case runs at a time. While it does, the other filled slots wait.
  if (filledSlot && !cases.IsAnySlotCaseActive())
    return Request("starting a case", [&](auto onAnswer) { cases.ActivateCaseSlot(*filledSlot, onAnswer); });

  // The case only becomes pending here. A later round deals with it like other pending cases.
  return cases.IsMissionCaseClaimable() &&
      Request("getting a case for stars", [&](auto onAnswer) { cases.SetMissionCaseAsPending(onAnswer); });
}

bool RegularPlayer::ClaimNextPrize() {
  UserGiftsData& gifts = User().GiftsData();
  // The result is ignored: if the refresh fails, the gifts known so far are used.
  Request("refreshing the gifts", [&](auto onAnswer) { gifts.RefreshFreeGiftsIfRequired(onAnswer); });
  if (gifts.CurrentGifts() && gifts.IsNextGiftClaimable())
    return Request("claiming a gift", [&](auto onAnswer) { gifts.ClaimFreeGift(gifts.NextGiftSlot(), onAnswer); });
  const auto prize = User().GetNextPrize();
  // The league's prize comes last, after gifts and other prizes. An entry without an actual prize
  // is treated like no entry.
  if (!prize || !prize->GetPrize()) return ClaimLeaguePrize();
  return Request(
      "claiming a prize", [&](auto onAnswer) { Cases().SetCaseFromPrizeAsPending(prize->PrizeID, prize->GetPrize(), onAnswer); });
}

bool RegularPlayer::ClaimLeaguePrize() {
  const Row<DVersus> mode = Data_Gameplay::Versus().Versus_4p();
  const auto versus = Progress().GetVersusInfo(mode);
  const Row<DVersusLeague> league = versus ? versus->PendingPrizeLeague() : nullptr;
  const Row<DCase> prize = league ? DCase::GetCase(league->prizeCaseType) : nullptr;
  // Covers three cases at once: no versus, no league with a pending prize, and no case for that
  // league.
  if (!prize) return false;
  const bool isClaimed =
      Request("claiming a league's prize", [&](auto onAnswer) { Cases().SetCaseAsPending(prize, mode->id, onAnswer); });
  // Marked as claimed only once the server has agreed, so a failed request leaves the prize
  // pending for another attempt.
  if (isClaimed) versus->ClaimedPendingPrizeLeague();
  return isClaimed;
}

// ---- purchases

// Upgrades the strongest cars first, as long as there is cash.
void RegularPlayer::UpgradeCars() {
  std::vector<Car> cars;
  for (auto& [guid, car] : Garage().StoredCars()) cars.push_back(car);
  // The order is fixed once. Upgrades raise the index of a car but don't move it within this list.
  std::ranges::sort(cars, std::greater(), [](const Car& car) { return car->CurrentPerformanceIndex(); });
  for (const Car& car : cars) {
    while (CanAffordUpgrade(*car)) {
      // The level is read anew for each upgrade, since the previous one has raised it.
      const int level = car->GetUpgradeLevel();
      // Gives up on all cars, not just this one. Continuing after a failure could repeat the same
      // request without end, as the upgrade would still be affordable.
      if (!Request("upgrading a car", [&](auto onAnswer) { car->UpgradeCarCashAndCards(level, onAnswer); })) return;
    }
  }
}

// Buys cards that cost up to a third of the cash, unless an upgrade needs it.
void RegularPlayer::BuyCards() {
  UserStoreData& store = User().StoreData();
  Request("refreshing the store", [&](auto onAnswer) { store.RefreshStoreIfRequired(onAnswer); });
  const std::vector offers = store.Cards();  // a copy, since a purchase replaces the list
  for (const auto& offer : offers) {
    const auto& cost = offer->Cost;
    // Cash is read anew for each offer. With 1000 cash, a first offer for 300 passes, as 900 <=
    // 1000. With the remaining 700, a second one for 300 doesn't.
    const bool isAffordable = cost.Type == eCurrencyType::Cash && cost.Value * 3 <= User().Cash();
    // Asked again for each offer, because cards just bought can make a car upgradeable. The rest
    // of the cash is then kept for it.
    if (offer->IsPurchased || !isAffordable || Garage().IsAnyCarUpgradeable()) continue;
    Request("buying cards", [&](auto onAnswer) { store.PurchaseUpgrade(offer, onAnswer); });
  }
}

// Buys the most expensive case for which the gold suffices.
void RegularPlayer::BuyCase() {
  const auto offers = User().StoreData().Cases();  // from the cheapest to the most expensive
  const auto isAffordable = [](auto& offer) {
    return offer->Case && offer->Cost.Type == eCurrencyType::Gold && offer->Cost.Value <= User().Gold();
  };
  // Searching from the end finds the most expensive match first, which relies on the order of the
  // offers. For prices of 50, 200 and 500 and 300 gold, it is the one for 200.
  const auto best = std::find_if(offers.rbegin(), offers.rend(), isAffordable);
  if (best == offers.rend()) return;
  const auto& offer = *best;
  Request("buying a case",
      [&](auto onAnswer) { Cases().GetCaseFromServer(offer->Case, offer->Cost.Type, offer->Cost.Value, onAnswer); });
  CollectRewards();
}

// ---- adverts

void RegularPlayer::TripleCash(eGameMode mode, int cash) {
  if (!watchesAdverts) return;
  // Outside of chain events the shown cash has already been credited, so twice the amount is
  // added: 100 shown and 200 more make 300. For chain events EarnCash returns 0, so there is
  // nothing to double here.
  Request("tripling cash", [&](auto onAnswer) {
    if (mode == eGameMode::ChainEvent)  // the server calculates the amount
      Data_Common::ServerCalls().raceReward()->Call({Progress().previousRaceServerID}, onAnswer);
    else User().InventoryData().SendRewardsToServer(Data_Common::CurrencyRewards().Cash(), 2 * cash, onAnswer);
  });
}

bool RegularPlayer::DrawBonusCard() {
  // True without adverts, so that OpenNextCase, which joins this result to its own with &&, still
  // reports the opened case as a success.
  if (!watchesAdverts) return true;
  const Row<DCar> car = DRewardable::FindRandomRewardableOfRarity(eRarity::Random, DCar::GetAllOwnedCars());
  return Request("getting a bonus card",
      [&](auto onAnswer) { User().InventoryData().SendRewardsToServer(Row<DRewardable>(car.Get()), 1, onAnswer); });
}
