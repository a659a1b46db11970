#include "engine/storage/Files.h"
#include "engine/storage/Settings.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/missions/MissionArcs.h"
#include "game/data/sheets/series/Series.h"
#include "game/data/sheets/ui/Character.h"
#include "game/meta/cases/RewardData.h"
#include "game/meta/events/EventInfos.h"
#include "game/meta/events/PrizeData.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/FavouritePreset.h"
#include "game/profile/NewsDataItem.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserGiftsData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserNewsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerSettings.h"
#include "server/GameServer.h"
#include "tests/ServerAnswers.h"

using engine::Value;

// The game stores some of the server's data locally, and the server omits it at the next start.
struct Restart : testing::Test {
  static constexpr int64_t day = 86400;
  world::CapturedLog logged;
  server::GameServer server;

  static UserData& user() { return Storage::User(); }
  static UserCaseData& cases() { return user().CaseData(); }
  static UserGarageData& garage() { return user().GarageData(); }
  static UserMissionsData& missions() { return user().MissionsData(); }
  static UserProgressData& progress() { return user().ProgressData(); }
  static auto& Calls() { return Data_Common::ServerCalls(); }
  void Start() {
    engine::Reset();
    Storage::ServerSettings().SetServerURL(server.Address());
    EXPECT_EQ(AwaitAnswer([](auto callback) { user().InitUserAndServer(callback); }), ErrorCode::SUCCESS);
    if (user().IsLoggedIn()) AwaitAnswer([](auto callback) { user().ProgressData().RefreshLiveEvents(callback); });
  }

  // Returns the profile as the player sees it: lines of a name and its values. Device::Other: without the values that only this device
  // stores, such as what the player has already looked at.
  enum class Device { This, Other };
  static std::set<std::string> VisibleProfile(Device device = Device::This) {
    const bool isOtherDevice = device == Device::Other;
    std::set<std::string> lines;
    const auto add = [&](const std::string& name, const auto&... values) {
      std::ostringstream line;
      line << name;
      ((line << ' ' << values), ...);
      lines.insert(line.str());
    };
    add("money", user().Cash(), user().Gold(), user().Stars());
    add("level", user().UserLevel(), user().LevelPoints(), user().IsLevelUpPending(), user().BonusUpgradePoints());
    add("player", user().DisplayName(), user().CountryCode(), user().InBuiltAvatarID(), user().GetAge());
    add("free repairs", user().InFreeRepairPeriod());
    for (Row<DCar> car : Data_Cars::car())
      if (const int cards = user().InventoryData().GetNumberOfCarCards(car)) add("cards " + car->id, cards);
    std::vector<engine::Shared<UserCarData>> cars;
    for (auto* list : {&garage().StoredCars(), &garage().SpecialCars()})
      for (auto& [guid, car] : *list) cars.push_back(car);
    for (auto& car : cars) {
      add("car " + car->CarID(), car->GetUpgradeLevel(), car->CurrentPerformanceIndex(), car->IsSpecialCar(), car->InitialPreset(),
          car->GetAllowedFavouriteSlots(), car->GetNextFavouriteSlotCost(), car->CarCustomiseData().Serialize());
      for (Row<DPart> part : DPart::GetPartsForCar(car->DCar()))
        if (car->IsPartOwned(part)) add("part " + car->CarID(), part->id, !isOtherDevice && car->IsPartNew(part));
      if (!isOtherDevice && car->IsNew()) add("new", car->CarID());
      add("damage " + car->CarID(), car->Damage(), car->RepairCost(), car->TimeRepairFinished() / 10'000'000);
      for (int i = 0; i < car->GetFavouriteCount(); ++i)
        add("look " + car->CarID(), i, car->GetFavourite(i)->CustomiseData().Serialize());
    }
    for (int slot = 0; slot < 4; ++slot)
      if (const auto held = cases().GetSlotCase(slot))
        add("slot", slot, held->Case->id, held->caseLeague, cases().GetTimeWhenSlotClaimable(slot));
    if (const auto next = cases().GetNextPendingSlotCase()) add("case for a slot", next->PendingID, next->Case->id);
    if (const auto next = cases().GetNextPendingInstantCase()) add("case", next->PendingID, next->Case->id, next->HasGenerated);
    add("next cases", int(cases().GetNextSlotCaseType()), cases().GetNextMissionCase()->id, cases().GetNextMissionCaseStars());
    const UserGiftsData& gifts = user().GiftsData();
    add("gifts", gifts.CurrentGifts() ? gifts.CurrentGifts()->id : "", gifts.NextGiftSlot(), gifts.IsNextGiftClaimable(),
        gifts.TimeGiftsReset(), gifts.TimeNextGiftClaimable());
    add("race skip", progress().IsSkipFree(), progress().SkipCost(), progress().SkipExpires());
    add("missions", missions().ActiveMissions(), missions().AreNewMissionsReady(), missions().MissionsRefresh(),
        missions().TotalMissionsCleared(), !isOtherDevice && missions().AreAnyMissionsUnseen(), missions().AreAnyMissionsNew());
    add("mission skip", missions().IsSkipFree(), missions().SkipCost(), missions().SkipExpires());
    for (Row<DMissionArc> story : Data_Missions::MissionArcs())
      add("story " + story->id, missions().GetMissionArcChapter(story), missions().GetMissionArcProgress(story),
          missions().GetNumberOfFillersForArc(story));
    for (Row<DStoryCharacter> character : Data_UI::Character())
      if (const int points = missions().GetCharacterProgressPoints(character->id)) add("relationship " + character->id, points);
    for (auto& mission : missions().GetMissions())
      if (mission)
        add("mission", mission->Slot(), mission->Mission()->id, mission->Progress(), mission->Required(), mission->Attempts(),
            mission->IsClaimed(), mission->RestrictedCarID(), int(mission->RestrictedCarType()), int(mission->RestrictedCarTier()),
            mission->GetGoldAmount(), mission->GetStarsAmount(), mission->GetCardsAmount(), mission->HasProgressChanged(),
            mission->DifficultyPI(), mission->LastCarUsed() ? mission->LastCarUsed()->GUID() : "",
            isOtherDevice ? 0 : mission->LastSeenProgress());
    for (auto& offer : user().StoreData().OffersAvailable())
      add("offer " + offer->Name, offer->HasSeen(), offer->IsPurchased(), offer->StartTime, offer->EndTime);
    for (auto& card : user().StoreData().Cards())
      add("cards on sale", card->ID, card->Car->id, card->Cost.Value, card->IsPurchased);
    add("news", user().NewsData().UnreadNewsCount());
    add("settings", int(UserSettingsData::SteerControls()), int(UserSettingsData::BoostControls()), UserSettingsData::MetricUnits(),
        UserSettingsData::PushNotifications(), UserSettingsData::GDPR_HasConsented());
    for (int i = 0; i < int(Tutorial::MAX); ++i) add("tutorial", i, user().TutorialData().GetTutorialProgress(Tutorial(i)));
    for (Row<DVersus> mode : Data_Gameplay::Versus())
      if (const auto versus = progress().GetVersusInfo(mode))
        add("versus " + mode->id, versus->TierID(), versus->Score(), versus->Rank(),
            versus->PendingPrizeLeague() ? versus->PendingPrizeLeague()->id : "",
            versus->BestLeague() ? versus->BestLeague()->id : "");
    for (Row<DChallenge> row : Data_Gameplay::Challenges())
      if (const auto challenge = progress().GetChallengeInfo(row))
        add("challenge " + row->id, challenge->Rank(), challenge->Score(), challenge->CanEarnCash(), challenge->HasPrize(),
            challenge->HasOffer(), challenge->TimeExpires());
    for (Row<DChainEvent> row : Data_Events::ChainEvents())
      if (const auto chain = progress().GetChainEventInfo(row))
        add("chain " + row->id, chain->HasEnteredEvent(), int(chain->State()), chain->TotalBestScore(), chain->HasPrize(),
            chain->TimeExpires());
    for (Row<DSpecialEvent> row : Data_Series::Series())
      if (const auto series = progress().GetSpecialEventInfo(row))
        add("series " + row->id, series->HasEnteredEvent(), series->CurrentRoundIndex(), series->CurrentRaceIndex(),
            series->GetTotalProgress(), series->ClaimableCase() ? series->ClaimableCase()->id : "", series->TimeExpires());
    return lines;
  }
  static void Compare(const std::set<std::string>& before, const std::set<std::string>& after) {
    std::vector<std::string> lost, added;
    std::ranges::set_difference(before, after, std::back_inserter(lost));
    std::ranges::set_difference(after, before, std::back_inserter(added));
    EXPECT_THAT(lost, testing::IsEmpty());
    EXPECT_THAT(added, testing::IsEmpty());
  }
};

TEST_F(Restart, ChangesNothingThatThePlayerSees) {
  server.TrustPlayers();  // so that the player gets what the steps need
  server.Start(0, engine::Files::DataFolder() + "/server");
  const int64_t now = std::time(nullptr);
  server.PassTime((now / (224 * day) + 1) * 224 * day + 3600 - now);  // a series and a chain event begin
  Start();
  AwaitAnswer([](auto done) { user().LoginGuest(done, {.age = 30, .didConsentToGDPR = true}); });
  AwaitAnswer([](auto done) { garage().AddCar(Data_Cars::car().civic(), done); });
  server.PassTime(3600);  // otherwise, the first gift would become due between two steps
  Start();

  engine::Settings::Save();
  const std::string settings = engine::Files::DataFolder() + "/settings.json", firstSettings = engine::Files::ReadAllText(settings);

  using Done = const delegateLoaded&;
  constexpr int ok = ErrorCode::SUCCESS;
  const auto civic = [] { return garage().GetTypeOfCarFromGarage(Data_Cars::car().civic(), LoanedCars::Exclude); };
  const auto call = [&](Row<DServerCall> row, Value::List values) {
    EXPECT_EQ(AwaitAnswer([&](auto done) { row->Call(std::move(values), done); }), ok) << row->id;
    return row->GetData();
  };
  const auto winRewards = [&](Done) {
    RewardData rewards;
    auto& currencies = Data_Common::CurrencyRewards();
    for (Row<DRewardable> one : {currencies.Cash(), currencies.Gold(), currencies.Star()}) rewards.AddRewards(one, 5000);
    rewards.AddRewards(Data_Cars::car().civic(), 500);
    rewards.AddRewards(Data_Cars::car().challenger1970(), 5);
    EXPECT_EQ(AwaitAnswer([&](auto done) { user().InventoryData().SendRewardsToServer(rewards, done); }), ok);
  };
  const auto winVersusRace = [&](Done) {
    const Value id =
        call(Calls().raceGetOpponents_Versus(), {"Versus_1v1_League01_Race01", "Versus_4p", civic()->GUID()})["raceID"];
    call(Calls().raceStart_Versus(), {id, civic()->GUID(), "track_LA_RVR_QRY_redRiver", 4});
    const Value result = call(Calls().raceEnd(), {id, 1, 0, 1, 60'000, 1, 0});
    civic()->ParseCarDamage(result["carDamage"]);
    progress().GetVersusInfo(Data_Gameplay::Versus().Versus_4p())->UpdateRaceEndVersusData(result["versus"]);
  };
  const auto finishDailyRace = [&](Done) {
    const auto challenge = progress().GetChallengeInfo(Data_Gameplay::Challenges().Daily_Distance());
    const Value id = call(Calls().raceStart_Daily(), {challenge->Race()->id, civic()->GUID(), "L", 1})["raceID"];
    call(Calls().raceEnd_Daily(), {id, 1, 0, 1, 60'000, 1, 0, 50'000});
    user().InventoryData().ParseInventoryItemsChanged(Calls().raceEnd_Daily(), ok);
    AwaitAnswer([](auto done) { progress().RefreshLiveEvents(done); });
  };
  const auto completeMission = [&](Done done) {
    const auto mission = missions().GetMissions()[0];
    mission->SetLastCarUsed(civic());
    mission->IncrementAttempts();
    mission->SetProgress(mission->Required());
    mission->SetProgressAsSeen();
    progress().SendMiscDataIfRequired(done);
  };
  const auto buyCards = [](Done done) {
    const auto card = user().StoreData().Cards().at(0);
    user().StoreData().PurchaseUpgrade(card, card->ID, card->Cost.Type, card->Cost.Value, done);
  };
  const auto changeSettings = [](Done done) {
    UserSettingsData::SetSteerControls(KovraEngine::eSteeringType::Drag);
    user().SettingsData().SetMetricUnits(!UserSettingsData::MetricUnits());
    progress().SendMiscDataIfRequired(done);
  };
  const auto claimPrize = [&](Done) {
    const auto prize = user().GetNextPrize();
    EXPECT_TRUE(progress().HasClaimableChallenge());
    EXPECT_EQ(AwaitAnswer([&](auto done) { cases().SetCaseFromPrizeAsPending(prize->PrizeID, prize->GetPrize(), done); }), ok);
    EXPECT_FALSE(user().GetPrize(prize->PrizeID)) << "the prize is still offered";
    AwaitAnswer([](auto done) { progress().RefreshLiveEvents(done); });
    EXPECT_FALSE(progress().HasClaimableChallenge());
  };

  struct Step {
    const char* description;
    std::function<void(Done)> run;
    bool callsBack = true;  // with the result
  };
  const Step steps[] = {{"win money and cards", winRewards, false},
      {"add a second car", [](Done done) { garage().AddCar(Data_Cars::car().gtx(), done); }},
      {"upgrade a car", [&](Done done) { civic()->UpgradeCarCashAndCards(0, done); }},
      {"buy a slot for looks", [&](Done done) { civic()->PurchaseNewFavouriteSlot(done); }},
      {"save a look", [&](Done done) { civic()->AddFavourite(civic()->CarCustomiseData(), nullptr, done); }},
      {"claim a gift", [](Done done) { user().GiftsData().ClaimFreeGift(0, done); }},
      {"win a case", [](Done done) { cases().SetCaseAsPending(eCaseType::Mystery, done); }},
      {"put the case into a slot", [](Done done) { cases().SetCaseInSlot(cases().GetNextPendingSlotCase(), done); }},
      {"start to open the case", [](Done done) { cases().ActivateCaseSlot(0, done); }},
      {"shorten the time", [](Done done) { cases().AttemptToReduceCaseTime(0, .5f, done); }},
      {"open the case for gold", [](Done done) { cases().AttemptToClaimSlot(0, done, {.rush = true}); }},
      {"win a second case", [](Done done) { cases().SetCaseAsPending(eCaseType::Mystery, done); }},
      {"open the case without a slot",
          [](Done done) { cases().AttemptToInstaClaimSlotCase(cases().GetNextPendingSlotCase(), done); }},
      {"look at new parts",
          [&](Done) {
            civic()->SetNew(false);
            for (Row<DPart> part : DPart::GetPartsForCar(civic()->DCar())) garage().SetPartAsNotNew(civic()->DCar(), part);
          },
          false},
      {"buy a case for stars", [](Done done) { cases().SetMissionCaseAsPending(done); }},
      {"open the case", [](Done done) { cases().ClaimInstantCase(cases().GetNextPendingInstantCase(), done); }},
      {"complete all tutorials",
          [](Done done) {
            user().TutorialData().SetAllTutorialsAsCompleted();
            progress().SendMiscDataIfRequired(done);
          }},
      {"win a versus race", winVersusRace, false}, {"win a second versus race", winVersusRace, false},
      {"win a third versus race", winVersusRace, false}, {"win a fourth versus race", winVersusRace, false},
      {"get missions", [](Done done) { missions().UpdateMissions(done, {.forceRefresh = true}); }},
      {"skip a mission", [](Done done) { missions().SpendMissionSkip(missions().GetMissions()[2], done); }},
      {"skip a mission for gold", [](Done done) { missions().SpendMissionSkip(missions().GetMissions()[3], done); }},
      {"complete a mission", completeMission},
      {"claim the mission", [](Done done) { missions().ClaimMission(missions().GetMissions()[0], done); }},
      {"finish the daily race", finishDailyRace, false}, {"buy cards in the store", buyCards},
      {"borrow the car of a series",
          [](Done done) { progress().GetSpecialEventInfo(Data_Series::Series().HeroEscort())->SetupSpecialEventCar(done); }},
      {"join a chain event", [](Done done) { progress().GetChainEventInfo("VorlanEasy")->Join(done); }},
      {"skip a race",
          [&](Done) {
            call(Calls().raceSkip(), {"Race", "L", Value::Map{{"c_Gold", 0}}});
            progress().ParseServerRaceSkipData(Calls().raceSkip(), ok);
          },
          false},
      {"receive an offer",
          [](Done) {
            user().StoreData().TriggerOffer(user().StoreData().GetOfferData("promoOffer1"));
            world::Await([] { return Calls().profileSpecialOffers()->CanStartCall(); });
          },
          false},
      {"delete a look", [&](Done done) { civic()->RemoveFavorite(0, done); }},
      {"choose a name", [](Done done) { user().SetGuestName(3, 4, 1, done); }},
      {"choose an avatar", [](Done done) { user().SetInBuiltAvatar(5, nullptr, done); }}, {"change settings", changeSettings},
      {"play on the next day",
          [&](Done) {
            server.PassTime(day + 3600);
            Start();
          },
          false},
      {"claim the prize of the daily race", claimPrize, false}};
  for (auto& [description, run, callsBack] : steps) {
    SCOPED_TRACE(description);
    if (callsBack) EXPECT_EQ(AwaitAnswer(run), ok);
    else run({});
    const std::set<std::string> before = VisibleProfile();
    Start();
    Compare(before, VisibleProfile());
  }

  {
    SCOPED_TRACE("on a device with an old cache");
    const std::set<std::string> before = VisibleProfile(Device::Other);
    engine::Reset();
    engine::Files::WriteAllText(settings, firstSettings);
    Start();
    Compare(before, VisibleProfile(Device::Other));
  }
  SCOPED_TRACE("on a new device");
  const std::set<std::string> before = VisibleProfile(Device::Other);
  const std::string device = Storage::ServerSettings().DeviceID();
  Storage::DeleteAll();
  Storage::Set("deviceID", device);  // same as another device that logs in to the player's account
  Start();
  Compare(before, VisibleProfile(Device::Other));
}
