#include "tests/profile/VisibleProfile.h"
#include <sstream>
#include "engine/core/Frame.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/missions/MissionArcs.h"
#include "game/data/sheets/series/Series.h"
#include "game/data/sheets/ui/Character.h"
#include "game/meta/events/EventInfos.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/FavouritePreset.h"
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

namespace {

// Lists the profile, one line for each thing that the player can see. The constructor does all the work. If a test reports a
// difference, look up here what the values of that line are. Times are in ticks, unless a comment says otherwise.
class ProfileLister {
 public:
  explicit ProfileLister(DeviceValues deviceValues) : listsDeviceValues(deviceValues == DeviceValues::List) {
    AddAccount();
    for (auto* cars : {&user.GarageData().StoredCars(), &user.GarageData().SpecialCars()})
      for (auto& [guid, car] : *cars) AddCar(*car);
    AddCases();
    AddMissions();
    AddStore();
    AddSettings();
    AddEvents();
  }

  std::set<std::string> lines;

 private:
  // Adds a line of a name and its values.
  template <class... Values> void Add(const std::string& name, const Values&... values) {
    std::ostringstream line;
    line << name;
    ((line << ' ' << values), ...);
    lines.insert(line.str());
  }
  // Returns a value that only this device stores; a default if such values are omitted.
  template <class T> T IfOnDevice(T value) const { return listsDeviceValues ? value : T(); }
  template <class T> static std::string IDOf(const T& row) { return row ? row->id : ""; }

  void AddAccount() {
    Add("money", user.Cash(), user.Gold(), user.Stars());
    Add("level", user.UserLevel(), user.LevelPoints(), user.IsLevelUpPending(), user.BonusUpgradePoints());
    Add("player", user.DisplayName(), user.CountryCode(), user.InBuiltAvatarID(), user.GetAge());
    Add("free repairs", user.InFreeRepairPeriod());
    for (Row<DCar> car : Data_Cars::car())
      if (const int cards = user.InventoryData().GetNumberOfCarCards(car)) Add("cards " + car->id, cards);
  }

  void AddCar(UserCarData& car) {
    const std::string& id = car.CarID();
    Add("car " + id, car.GetUpgradeLevel(), car.CurrentPerformanceIndex(), car.IsSpecialCar(), car.InitialPreset(),
        car.GetAllowedFavouriteSlots(), car.GetNextFavouriteSlotCost(), car.CarCustomiseData().Serialize());
    for (Row<DPart> part : DPart::GetPartsForCar(car.DCar()))
      if (car.IsPartOwned(part)) Add("part " + id, part->id, IfOnDevice(car.IsPartNew(part)));
    if (IfOnDevice(car.IsNew())) Add("new", id);
    const int64_t repairEnd = car.TimeRepairFinished() / engine::Clock::TicksPerSecond;  // s
    Add("damage " + id, car.Damage(), car.RepairCost(), repairEnd);
    for (int i = 0; i < car.GetFavouriteCount(); ++i) Add("look " + id, i, car.GetFavourite(i)->CustomiseData().Serialize());
  }

  void AddCases() {
    const UserCaseData& cases = user.CaseData();
    for (int slot = 0; slot < UserCaseData::CaseSlotsMax; ++slot)
      if (const auto held = cases.GetSlotCase(slot))
        Add("slot", slot, held->Case->id, held->caseLeague, cases.GetTimeWhenSlotClaimable(slot));
    if (const auto next = cases.GetNextPendingSlotCase()) Add("case for a slot", next->PendingID, next->Case->id);
    if (const auto next = cases.GetNextPendingInstantCase()) Add("case", next->PendingID, next->Case->id, next->HasGenerated);
    Add("next cases", int(cases.GetNextSlotCaseType()), cases.GetNextMissionCase()->id, cases.GetNextMissionCaseStars());
    const UserGiftsData& gifts = user.GiftsData();
    Add("gifts", IDOf(gifts.CurrentGifts()), gifts.NextGiftSlot(), gifts.IsNextGiftClaimable(), gifts.TimeGiftsReset(),
        gifts.TimeNextGiftClaimable());
  }

  void AddMissions() {
    const UserMissionsData& missions = user.MissionsData();
    Add("missions", missions.ActiveMissions(), missions.AreNewMissionsReady(), missions.MissionsRefresh(),
        missions.TotalMissionsCleared(), IfOnDevice(missions.AreAnyMissionsUnseen()), missions.AreAnyMissionsNew());
    Add("mission skip", missions.IsSkipFree(), missions.SkipCost(), missions.SkipExpires());
    for (Row<DMissionArc> story : Data_Missions::MissionArcs())
      Add("story " + story->id, missions.GetMissionArcChapter(story), missions.GetMissionArcProgress(story),
          missions.GetNumberOfFillersForArc(story));
    for (Row<DStoryCharacter> character : Data_UI::Character())
      if (const int points = missions.GetCharacterProgressPoints(character->id)) Add("relationship " + character->id, points);
    for (auto& mission : missions.GetMissions()) {
      if (!mission) continue;
      const std::string name = "mission " + std::to_string(mission->Slot());
      Add(name, mission->Mission()->id, mission->DifficultyPI(), mission->IsClaimed());
      Add(name + " progress", mission->Progress(), mission->Required(), mission->Attempts(), mission->HasProgressChanged(),
          IfOnDevice(mission->LastSeenProgress()));
      Add(name + " cars", mission->RestrictedCarID(), int(mission->RestrictedCarType()), int(mission->RestrictedCarTier()),
          mission->LastCarUsed() ? mission->LastCarUsed()->GUID() : "");
      Add(name + " rewards", mission->GetGoldAmount(), mission->GetStarsAmount(), mission->GetCardsAmount());
    }
  }

  void AddStore() {
    for (auto& offer : user.StoreData().OffersAvailable())
      Add("offer " + offer->Name, offer->HasSeen(), offer->IsPurchased(), offer->StartTime, offer->EndTime);
    for (auto& card : user.StoreData().Cards()) Add("cards on sale", card->ID, card->Car->id, card->Cost.Value, card->IsPurchased);
    Add("news", user.NewsData().UnreadNewsCount());
  }

  void AddSettings() {
    Add("settings", int(UserSettingsData::SteerControls()), int(UserSettingsData::BoostControls()), UserSettingsData::MetricUnits(),
        UserSettingsData::PushNotifications(), UserSettingsData::GDPR_HasConsented());
    for (int i = 0; i < int(Tutorial::MAX); ++i) Add("tutorial", i, user.TutorialData().GetTutorialProgress(Tutorial(i)));
  }

  void AddEvents() {
    const UserProgressData& progress = user.ProgressData();
    Add("race skip", progress.IsSkipFree(), progress.SkipCost(), progress.SkipExpires());
    for (Row<DVersus> mode : Data_Gameplay::Versus())
      if (const auto versus = progress.GetVersusInfo(mode))
        Add("versus " + mode->id, versus->TierID(), versus->Score(), versus->Rank(), IDOf(versus->PendingPrizeLeague()),
            IDOf(versus->BestLeague()));
    for (Row<DChallenge> row : Data_Gameplay::Challenges())
      if (const auto challenge = progress.GetChallengeInfo(row))
        Add("challenge " + row->id, challenge->Rank(), challenge->Score(), challenge->CanEarnCash(), challenge->HasPrize(),
            challenge->HasOffer(), challenge->TimeExpires());
    for (Row<DChainEvent> row : Data_Events::ChainEvents())
      if (const auto chain = progress.GetChainEventInfo(row))
        Add("chain " + row->id, chain->HasEnteredEvent(), int(chain->State()), chain->TotalBestScore(), chain->HasPrize(),
            chain->TimeExpires());
    for (Row<DSpecialEvent> row : Data_Series::Series())
      if (const auto series = progress.GetSpecialEventInfo(row))
        Add("series " + row->id, series->HasEnteredEvent(), series->CurrentRoundIndex(), series->CurrentRaceIndex(),
            series->GetTotalProgress(), IDOf(series->ClaimableCase()), series->TimeExpires());
  }

  UserData& user = Storage::User();
  const bool listsDeviceValues;
};

}  // namespace

std::set<std::string> ListVisibleProfile(DeviceValues deviceValues) { return ProfileLister(deviceValues).lines; }
