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

  // Returns what the player sees, one value a line. isOtherDevice: omits what only this device knows, such as what the player has
  // already looked at.
  static std::set<std::string> Seen(bool isOtherDevice = false) {
    std::set<std::string> seen;
    const auto see = [&](const std::string& what, const auto&... values) {
      std::ostringstream line;
      line << what;
      ((line << ' ' << values), ...);
      seen.insert(line.str());
    };
    see("money", user().Cash(), user().Gold(), user().Stars());
    see("level", user().UserLevel(), user().LevelPoints(), user().IsLevelUpPending(), user().BonusUpgradePoints());
    see("person", user().DisplayName(), user().CountryCode(), user().InBuiltAvatarID(), user().GetAge());
    see("free repairs", user().InFreeRepairPeriod());
    for (Row<DCar> car : Data_Cars::car())
      if (const int cards = user().InventoryData().GetNumberOfCarCards(car)) see("cards " + car->id, cards);
    std::vector<engine::Shared<UserCarData>> cars;
    for (auto* some : {&garage().StoredCars(), &garage().SpecialCars()})
      for (auto& [guid, car] : *some) cars.push_back(car);
    for (auto& car : cars) {
      see("car " + car->CarID(), car->GetUpgradeLevel(), car->CurrentPerformanceIndex(), car->IsSpecialCar(), car->InitialPreset(),
          car->GetAllowedFavouriteSlots(), car->GetNextFavouriteSlotCost(), car->CarCustomiseData().Serialize());
      for (Row<DPart> part : DPart::GetPartsForCar(car->DCar()))
        if (car->IsPartOwned(part)) see("part " + car->CarID(), part->id, !isOtherDevice && car->IsPartNew(part));
      if (!isOtherDevice && car->IsNew()) see("new", car->CarID());
      see("damage " + car->CarID(), car->Damage(), car->RepairCost(), car->TimeRepairFinished() / 10'000'000);
      for (int i = 0; i < car->GetFavouriteCount(); ++i)
        see("look " + car->CarID(), i, car->GetFavourite(i)->CustomiseData().Serialize());
    }
    for (int slot = 0; slot < 4; ++slot)
      if (const auto held = cases().GetSlotCase(slot))
        see("slot", slot, held->Case->id, held->caseLeague, cases().GetTimeWhenSlotClaimable(slot));
    if (const auto next = cases().GetNextPendingSlotCase()) see("case for a slot", next->PendingID, next->Case->id);
    if (const auto next = cases().GetNextPendingInstantCase()) see("case", next->PendingID, next->Case->id, next->HasGenerated);
    see("next cases", int(cases().GetNextSlotCaseType()), cases().GetNextMissionCase()->id, cases().GetNextMissionCaseStars());
    const UserGiftsData& gifts = user().GiftsData();
    see("gifts", gifts.CurrentGifts() ? gifts.CurrentGifts()->id : "", gifts.NextGiftSlot(), gifts.IsNextGiftClaimable(),
        gifts.TimeGiftsReset(), gifts.TimeNextGiftClaimable());
    see("race skip", progress().IsSkipFree(), progress().SkipCost(), progress().SkipExpires());
    see("missions", missions().ActiveMissions(), missions().AreNewMissionsReady(), missions().MissionsRefresh(),
        missions().TotalMissionsCleared(), !isOtherDevice && missions().AreAnyMissionsUnseen(), missions().AreAnyMissionsNew());
    see("mission skip", missions().IsSkipFree(), missions().SkipCost(), missions().SkipExpires());
    for (Row<DMissionArc> story : Data_Missions::MissionArcs())
      see("story " + story->id, missions().GetMissionArcChapter(story), missions().GetMissionArcProgress(story),
          missions().GetNumberOfFillersForArc(story));
    for (Row<DStoryCharacter> person : Data_UI::Character())
      if (const int points = missions().GetCharacterProgressPoints(person->id)) see("knows " + person->id, points);
    for (auto& one : missions().GetMissions())
      if (one)
        see("mission", one->Slot(), one->Mission()->id, one->Progress(), one->Required(), one->Attempts(), one->IsClaimed(),
            one->RestrictedCarID(), int(one->RestrictedCarType()), int(one->RestrictedCarTier()), one->GetGoldAmount(),
            one->GetStarsAmount(), one->GetCardsAmount(), one->HasProgressChanged(), one->DifficultyPI(),
            one->LastCarUsed() ? one->LastCarUsed()->GUID() : "", isOtherDevice ? 0 : one->LastSeenProgress());
    for (auto& offer : user().StoreData().OffersAvailable())
      see("offer " + offer->Name, offer->HasSeen(), offer->IsPurchased(), offer->StartTime, offer->EndTime);
    for (auto& card : user().StoreData().Cards())
      see("cards on sale", card->ID, card->Car->id, card->Cost.Value, card->IsPurchased);
    see("news", user().NewsData().UnreadNewsCount());
    see("settings", int(UserSettingsData::SteerControls()), int(UserSettingsData::BoostControls()), UserSettingsData::MetricUnits(),
        UserSettingsData::PushNotifications(), UserSettingsData::GDPR_HasConsented());
    for (int i = 0; i < int(Tutorial::MAX); ++i) see("lesson", i, user().TutorialData().GetTutorialProgress(Tutorial(i)));
    for (Row<DVersus> mode : Data_Gameplay::Versus())
      if (const auto versus = progress().GetVersusInfo(mode))
        see("versus " + mode->id, versus->TierID(), versus->Score(), versus->Rank(),
            versus->PendingPrizeLeague() ? versus->PendingPrizeLeague()->id : "",
            versus->BestLeague() ? versus->BestLeague()->id : "");
    for (Row<DChallenge> row : Data_Gameplay::Challenges())
      if (const auto challenge = progress().GetChallengeInfo(row))
        see("challenge " + row->id, challenge->Rank(), challenge->Score(), challenge->CanEarnCash(), challenge->HasPrize(),
            challenge->HasOffer(), challenge->TimeExpires());
    for (Row<DChainEvent> row : Data_Events::ChainEvents())
      if (const auto chain = progress().GetChainEventInfo(row))
        see("chain " + row->id, chain->HasEnteredEvent(), int(chain->State()), chain->TotalBestScore(), chain->HasPrize(),
            chain->TimeExpires());
    for (Row<DSpecialEvent> row : Data_Series::Series())
      if (const auto series = progress().GetSpecialEventInfo(row))
        see("series " + row->id, series->HasEnteredEvent(), series->CurrentRoundIndex(), series->CurrentRaceIndex(),
            series->GetTotalProgress(), series->ClaimableCase() ? series->ClaimableCase()->id : "", series->TimeExpires());
    return seen;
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
  const auto win = [&](Done) {
    RewardData won;
    auto& currencies = Data_Common::CurrencyRewards();
    for (Row<DRewardable> one : {currencies.Cash(), currencies.Gold(), currencies.Star()}) won.AddRewards(one, 5000);
    won.AddRewards(Data_Cars::car().civic(), 500);
    won.AddRewards(Data_Cars::car().challenger1970(), 5);
    EXPECT_EQ(AwaitAnswer([&](auto done) { user().InventoryData().SendRewardsToServer(won, done); }), ok);
  };
  const auto raceInVersus = [&](Done) {
    const Value id =
        call(Calls().raceGetOpponents_Versus(), {"Versus_1v1_League01_Race01", "Versus_4p", civic()->GUID()})["raceID"];
    call(Calls().raceStart_Versus(), {id, civic()->GUID(), "track_LA_RVR_QRY_redRiver", 4});
    const Value result = call(Calls().raceEnd(), {id, 1, 0, 1, 60'000, 1, 0});
    civic()->ParseCarDamage(result["carDamage"]);
    progress().GetVersusInfo(Data_Gameplay::Versus().Versus_4p())->UpdateRaceEndVersusData(result["versus"]);
  };
  const auto raceOfTheDay = [&](Done) {
    const auto challenge = progress().GetChallengeInfo(Data_Gameplay::Challenges().Daily_Distance());
    const Value id = call(Calls().raceStart_Daily(), {challenge->Race()->id, civic()->GUID(), "L", 1})["raceID"];
    call(Calls().raceEnd_Daily(), {id, 1, 0, 1, 60'000, 1, 0, 50'000});
    user().InventoryData().ParseInventoryItemsChanged(Calls().raceEnd_Daily(), ok);
    AwaitAnswer([](auto done) { progress().RefreshLiveEvents(done); });
  };
  const auto achieve = [&](Done done) {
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
  const auto set = [](Done done) {
    UserSettingsData::SetSteerControls(KovraEngine::eSteeringType::Drag);
    user().SettingsData().SetMetricUnits(!UserSettingsData::MetricUnits());
    progress().SendMiscDataIfRequired(done);
  };
  const auto fetchPrize = [&](Done) {
    const auto prize = user().GetNextPrize();
    EXPECT_TRUE(progress().HasClaimableChallenge());
    EXPECT_EQ(AwaitAnswer([&](auto done) { cases().SetCaseFromPrizeAsPending(prize->PrizeID, prize->GetPrize(), done); }), ok);
    EXPECT_FALSE(user().GetPrize(prize->PrizeID)) << "the prize is still offered";
    AwaitAnswer([](auto done) { progress().RefreshLiveEvents(done); });
    EXPECT_FALSE(progress().HasClaimableChallenge());
  };

  struct Step {
    const char* what;
    std::function<void(Done)> does;
    bool answers = true;  // calls back with the result
  };
  const Step steps[] = {{"won money and cards", win, false},
      {"a second car", [](Done done) { garage().AddCar(Data_Cars::car().gtx(), done); }},
      {"an upgrade", [&](Done done) { civic()->UpgradeCarCashAndCards(0, done); }},
      {"a place for looks", [&](Done done) { civic()->PurchaseNewFavouriteSlot(done); }},
      {"a kept look", [&](Done done) { civic()->AddFavourite(civic()->CarCustomiseData(), nullptr, done); }},
      {"a gift", [](Done done) { user().GiftsData().ClaimFreeGift(0, done); }},
      {"a won case", [](Done done) { cases().SetCaseAsPending(eCaseType::Mystery, done); }},
      {"in its slot", [](Done done) { cases().SetCaseInSlot(cases().GetNextPendingSlotCase(), done); }},
      {"its time runs", [](Done done) { cases().ActivateCaseSlot(0, done); }},
      {"faster", [](Done done) { cases().AttemptToReduceCaseTime(0, .5f, done); }},
      {"opened for gold", [](Done done) { cases().AttemptToClaimSlot(0, done, {.rush = true}); }},
      {"a second one", [](Done done) { cases().SetCaseAsPending(eCaseType::Mystery, done); }},
      {"opened without a slot", [](Done done) { cases().AttemptToInstaClaimSlotCase(cases().GetNextPendingSlotCase(), done); }},
      {"what is new and was looked at",
          [&](Done) {
            civic()->SetNew(false);
            for (Row<DPart> part : DPart::GetPartsForCar(civic()->DCar())) garage().SetPartAsNotNew(civic()->DCar(), part);
          },
          false},
      {"a case for stars", [](Done done) { cases().SetMissionCaseAsPending(done); }},
      {"opened, too", [](Done done) { cases().ClaimInstantCase(cases().GetNextPendingInstantCase(), done); }},
      {"all lessons",
          [](Done done) {
            user().TutorialData().SetAllTutorialsAsCompleted();
            progress().SendMiscDataIfRequired(done);
          }},
      {"a versus race", raceInVersus, false}, {"another", raceInVersus, false}, {"a third", raceInVersus, false},
      {"a fourth", raceInVersus, false}, {"missions", [](Done done) { missions().UpdateMissions(done, {.forceRefresh = true}); }},
      {"one skipped", [](Done done) { missions().SpendMissionSkip(missions().GetMissions()[2], done); }},
      {"one skipped for gold", [](Done done) { missions().SpendMissionSkip(missions().GetMissions()[3], done); }},
      {"one achieved", achieve}, {"claimed", [](Done done) { missions().ClaimMission(missions().GetMissions()[0], done); }},
      {"a race of the day", raceOfTheDay, false}, {"cards from the store", buyCards},
      {"a series' car",
          [](Done done) { progress().GetSpecialEventInfo(Data_Series::Series().HeroEscort())->SetupSpecialEventCar(done); }},
      {"a chain event", [](Done done) { progress().GetChainEventInfo("VorlanEasy")->Join(done); }},
      {"a skipped race",
          [&](Done) {
            call(Calls().raceSkip(), {"Race", "L", Value::Map{{"c_Gold", 0}}});
            progress().ParseServerRaceSkipData(Calls().raceSkip(), ok);
          },
          false},
      {"an offer",
          [](Done) {
            user().StoreData().TriggerOffer(user().StoreData().GetOfferData("promoOffer1"));
            world::Await([] { return Calls().profileSpecialOffers()->CanStartCall(); });
          },
          false},
      {"a deleted look", [&](Done done) { civic()->RemoveFavorite(0, done); }},
      {"a name", [](Done done) { user().SetGuestName(3, 4, 1, done); }},
      {"a picture", [](Done done) { user().SetInBuiltAvatar(5, nullptr, done); }}, {"settings", set},
      {"the next day",
          [&](Done) {
            server.PassTime(day + 3600);
            Start();
          },
          false},
      {"its prize", fetchPrize, false}};
  for (auto& [what, does, answers] : steps) {
    SCOPED_TRACE(what);
    if (answers) EXPECT_EQ(AwaitAnswer(does), ok);
    else does({});
    const std::set<std::string> before = Seen();
    Start();
    Compare(before, Seen());
  }

  {
    SCOPED_TRACE("on a device that was left alone for long");
    const std::set<std::string> before = Seen(true);
    engine::Reset();
    engine::Files::WriteAllText(settings, firstSettings);
    Start();
    Compare(before, Seen(true));
  }
  SCOPED_TRACE("on a new device");
  const std::set<std::string> before = Seen(true);
  const std::string device = Storage::ServerSettings().DeviceID();
  Storage::DeleteAll();
  Storage::Set("deviceID", device);  // same as another device that logs in to the player's account
  Start();
  Compare(before, Seen(true));
}
