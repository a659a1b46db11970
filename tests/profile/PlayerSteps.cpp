#include "tests/profile/PlayerSteps.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/series/Series.h"
#include "game/meta/cases/RewardData.h"
#include "game/meta/events/EventInfos.h"
#include "game/meta/events/PrizeData.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserGiftsData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/ServerAnswers.h"
#include "tests/server/Device.h"

namespace {

using StepList = std::vector<PlayerStep>;

// Functions that all steps use. No step may keep references to the player's data, since a restart of the game replaces them.
struct StepsOfPlayer {
  using Value = engine::Value;
  static UserData& User() { return Storage::User(); }
  static UserGarageData& GarageData() { return User().GarageData(); }
  static UserProgressData& ProgressData() { return User().ProgressData(); }
  static auto& Calls() { return Data_Common::ServerCalls(); }
  static engine::Shared<UserCarData> Civic() {
    return GarageData().GetTypeOfCarFromGarage(Data_Cars::car().civic(), LoanedCars::Exclude);
  }
  // Returns a function that sends a request, and waits for its success.
  static std::function<void()> Request(const std::function<void(const delegateLoaded& callback)>& request) {
    return [request] { AwaitSuccess(request); };
  }
};

struct CarSteps : StepsOfPlayer {
  static void WinRewards() {
    RewardData rewards;
    auto& currencies = Data_Common::CurrencyRewards();
    for (Row<DRewardable> currency : {currencies.Cash(), currencies.Gold(), currencies.Star()}) rewards.AddRewards(currency, 5000);
    rewards.AddRewards(Data_Cars::car().civic(), 500);
    rewards.AddRewards(Data_Cars::car().challenger1970(), 5);
    AwaitSuccess([&](auto callback) { User().InventoryData().SendRewardsToServer(rewards, callback); });
  }

  static StepList List() {
    return {
        {"win money and cards", WinRewards},
        {"add a second car", Request([](auto callback) { GarageData().AddCar(Data_Cars::car().gtx(), callback); })},
        {"upgrade a car", Request([](auto callback) { Civic()->UpgradeCarCashAndCards(/*level=*/0, callback); })},
        {"buy a slot for looks", Request([](auto callback) { Civic()->PurchaseNewFavouriteSlot(callback); })},
        {"save a look", Request([](auto callback) { Civic()->AddFavourite(Civic()->CarCustomiseData(), nullptr, callback); })},
        {"claim a gift", Request([](auto callback) { User().GiftsData().ClaimFreeGift(/*slot=*/0, callback); })},
    };
  }
};

struct CaseSteps : StepsOfPlayer {
  static UserCaseData& CaseData() { return User().CaseData(); }
  static void WinCase(const delegateLoaded& callback) { CaseData().SetCaseAsPending(eCaseType::Mystery, callback); }
  static void LookAtNewParts() {
    Civic()->SetNew(false);
    for (Row<DPart> part : DPart::GetPartsForCar(Civic()->DCar())) GarageData().SetPartAsNotNew(Civic()->DCar(), part);
  }

  static StepList List() {
    return {
        {"win a case", Request(WinCase)},
        {"put the case into a slot",
            Request([](auto callback) { CaseData().SetCaseInSlot(CaseData().GetNextPendingSlotCase(), callback); })},
        {"start to open the case", Request([](auto callback) { CaseData().ActivateCaseSlot(/*slot=*/0, callback); })},
        {"shorten the time",
            Request([](auto callback) { CaseData().AttemptToReduceCaseTime(/*slot=*/0, /*hours=*/.5f, callback); })},
        {"open the case for gold",
            Request([](auto callback) { CaseData().AttemptToClaimSlot(/*slot=*/0, callback, {.rush = true}); })},
        {"win a second case", Request(WinCase)},
        {"open the case without a slot",
            Request([](auto callback) { CaseData().AttemptToInstaClaimSlotCase(CaseData().GetNextPendingSlotCase(), callback); })},
        {"look at new parts", LookAtNewParts},
        {"buy a case for stars", Request([](auto callback) { CaseData().SetMissionCaseAsPending(callback); })},
        {"open the case",
            Request([](auto callback) { CaseData().ClaimInstantCase(CaseData().GetNextPendingInstantCase(), callback); })},
    };
  }
};

struct RaceSteps : StepsOfPlayer {
  // ---- races
  // Returns the parameters of the call raceEnd, in its order.
  static Value::List Victory(const Value& raceId) {
    constexpr int won = 1, stars = 0, gridPlace = 1, finishPlace = 1, crashes = 0;
    constexpr int finishTime = 60'000;  // ms
    return {raceId, won, stars, gridPlace, finishTime, finishPlace, crashes};
  }
  static void WinVersusRace() {
    const std::string car = Civic()->GUID();
    const Value id = AnswerTo(Calls().raceGetOpponents_Versus(), {"Versus_1v1_League01_Race01", "Versus_4p", car})["raceID"];
    AnswerTo(Calls().raceStart_Versus(), {id, car, Device::anyLevel, /*opponents=*/nullptr});
    const Value result = AnswerTo(Calls().raceEnd(), Victory(id));
    Civic()->ParseCarDamage(result["carDamage"]);
    ProgressData().GetVersusInfo(Data_Gameplay::Versus().Versus_4p())->UpdateRaceEndVersusData(result["versus"]);
  }
  static void FinishDailyRace() {
    const auto challenge = ProgressData().GetChallengeInfo(Data_Gameplay::Challenges().Daily_Distance());
    const Value id =
        AnswerTo(Calls().raceStart_Daily(), {challenge->Race()->id, Civic()->GUID(), Device::anyLevel, /*gridSize=*/1})["raceID"];
    Value::List results = Victory(id);
    constexpr int distance = 50'000;  // m
    results.push_back(distance);
    AnswerTo(Calls().raceEnd_Daily(), results);
    User().InventoryData().ParseInventoryItemsChanged(Calls().raceEnd_Daily(), ErrorCode::SUCCESS);
    AwaitSuccess([](auto callback) { ProgressData().RefreshLiveEvents(callback); });
  }
  static void ClaimPrizeOfDailyRace() {
    const auto prize = User().GetNextPrize();
    EXPECT_TRUE(ProgressData().HasClaimableChallenge());
    AwaitSuccess([&](auto callback) { User().CaseData().SetCaseFromPrizeAsPending(prize->PrizeID, prize->GetPrize(), callback); });
    EXPECT_FALSE(User().GetPrize(prize->PrizeID)) << "the prize is still offered";
    AwaitSuccess([](auto callback) { ProgressData().RefreshLiveEvents(callback); });
    EXPECT_FALSE(ProgressData().HasClaimableChallenge());
  }

  // ---- missions
  // Slots of the missions in these steps, from 0. Any different slots would do.
  static constexpr size_t completedMission = 0;
  static constexpr size_t skippedMission = 2;
  static constexpr size_t missionSkippedForGold = 3;

  static UserMissionsData& MissionsData() { return User().MissionsData(); }
  static UserMissionsData::Mission InSlot(size_t slot) { return MissionsData().GetMissions()[slot]; }
  static void CompleteMission(const delegateLoaded& callback) {
    const auto mission = InSlot(completedMission);
    mission->SetLastCarUsed(Civic());
    mission->IncrementAttempts();
    mission->SetProgress(mission->Required());
    mission->SetProgressAsSeen();
    ProgressData().SendMiscDataIfRequired(callback);
  }

  static StepList List() {
    return {
        {"complete all tutorials", Request([](auto callback) {
           User().TutorialData().SetAllTutorialsAsCompleted();
           ProgressData().SendMiscDataIfRequired(callback);
         })},
        {"win a versus race", WinVersusRace},
        {"win a second versus race", WinVersusRace},
        {"win a third versus race", WinVersusRace},
        {"win a fourth versus race, which unlocks the missions", WinVersusRace},
        {"get missions", Request([](auto callback) { MissionsData().UpdateMissions(callback, {.forceRefresh = true}); })},
        {"skip a mission", Request([](auto callback) { MissionsData().SpendMissionSkip(InSlot(skippedMission), callback); })},
        {"skip a mission for gold",
            Request([](auto callback) { MissionsData().SpendMissionSkip(InSlot(missionSkippedForGold), callback); })},
        {"complete a mission", Request(CompleteMission)},
        {"claim the mission", Request([](auto callback) { MissionsData().ClaimMission(InSlot(completedMission), callback); })},
        {"finish the daily race", FinishDailyRace},
    };
  }
};

struct StoreAndEventSteps : StepsOfPlayer {
  static void BuyCards(const delegateLoaded& callback) {
    const auto card = User().StoreData().Cards().at(0);
    User().StoreData().PurchaseUpgrade(card, callback);
  }
  static void SkipRace() {
    AnswerTo(Calls().raceSkip(), {"Race", Device::anyLevel, /*price=*/Value::Map{{"c_Gold", 0}}});
    ProgressData().ParseServerRaceSkipData(Calls().raceSkip(), ErrorCode::SUCCESS);
  }
  static void ReceiveOffer() {
    User().StoreData().TriggerOffer(User().StoreData().GetOfferData("promoOffer1"));
    EXPECT_TRUE(world::Await([] { return !IsCallRunning(Calls().profileSpecialOffers()); }));
  }

  static StepList List() {
    return {
        {"buy cards in the store", Request(BuyCards)},
        {"borrow the car of a series", Request([](auto callback) {
           ProgressData().GetSpecialEventInfo(Data_Series::Series().HeroEscort())->SetupSpecialEventCar(callback);
         })},
        {"join a chain event", Request([](auto callback) { ProgressData().GetChainEventInfo("VorlanEasy")->Join(callback); })},
        {"skip a race", SkipRace},
        {"receive an offer", ReceiveOffer},
    };
  }
};

struct PersonalSteps : StepsOfPlayer {
  static void ChangeSettings(const delegateLoaded& callback) {
    UserSettingsData::SetSteerControls(KovraEngine::eSteeringType::Drag);
    User().SettingsData().SetMetricUnits(!UserSettingsData::MetricUnits());
    ProgressData().SendMiscDataIfRequired(callback);
  }

  static StepList List() {
    return {
        {"delete a look", Request([](auto callback) { Civic()->RemoveFavorite(/*index=*/0, callback); })},
        {"choose a name",
            Request([](auto callback) { User().SetGuestName(/*firstID=*/3, /*lastID=*/4, /*versionID=*/1, callback); })},
        {"choose an avatar", Request([](auto callback) { User().SetInBuiltAvatar(/*inBuiltIndex=*/5, callback); })},
        {"change settings", Request(ChangeSettings)},
    };
  }
};

}  // namespace

std::vector<PlayerStep> PlayerSteps(const std::function<void()>& startNextDay) {
  StepList steps;
  const auto add = [&](const StepList& more) { steps.insert(steps.end(), more.begin(), more.end()); };
  add(CarSteps::List());
  add(CaseSteps::List());
  add(RaceSteps::List());
  add(StoreAndEventSteps::List());
  add(PersonalSteps::List());
  add({{"play on the next day", startNextDay}, {"claim the prize of the daily race", RaceSteps::ClaimPrizeOfDailyRace}});
  return steps;
}
