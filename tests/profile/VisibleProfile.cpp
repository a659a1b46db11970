/*
 * Writes the current user's profile as a set of lines such as "cash: 900", so that a change in the
 * profile shows up as a changed, added or missing line. ListVisibleProfile creates a
 * ProfileLister, whose constructor runs through the areas of the profile and collects their lines
 * with Add. The set sorts the lines, so the order in which they are added has no effect. Names
 * have to be distinct where values could be equal, since equal lines are kept only once. The
 * caller chooses whether values that only this device stores are included.
 */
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

// Lists the profile, one line for each value that the player can see. The constructor does all the work. Times are in ticks.
class ProfileLister {
 public:
  explicit ProfileLister(DeviceValues deviceValues) : listsDeviceValues(deviceValues == DeviceValues::List) {
    AddAccount();
    // Goes through pointers to the two containers, so neither is copied. AddCar treats both kinds
    // of cars alike, and the line "is lent" tells them apart.
    for (auto* cars : {&user.GarageData().StoredCars(), &user.GarageData().SpecialCars()})
      for (auto& [guid, car] : *cars) AddCar(*car);
    AddCases();
    AddGifts();
    AddMissions();
    AddStories();
    AddStore();
    AddSettings();
    AddRaces();
    AddEvents();
  }

  std::set<std::string> lines;

 private:
  // Accepts whatever can be written to a stream. Booleans appear as 0 or 1, and floating-point
  // numbers with at most six significant digits, so smaller differences don't show.
  template <class T> void Add(const std::string& name, const T& value) {
    std::ostringstream line;
    line << name << ": " << value;
    lines.insert(line.str());
  }
  // Adds a value that only this device stores, unless such values are omitted.
  template <class T> void AddDeviceValue(const std::string& name, const T& value) {
    // Without device values, the line is left out altogether rather than listed with an empty
    // value.
    if (listsDeviceValues) Add(name, value);
  }
  // For rows that may be missing: the line is still added, with nothing after the colon.
  template <class T> static std::string IDOf(const T& row) { return row ? row->id : ""; }

  void AddAccount() {
    Add("cash", user.Cash());
    Add("gold", user.Gold());
    Add("stars", user.Stars());
    // Runs through the whole sheet, so cars without cards are listed too, with 0.
    for (Row<DCar> car : Data_Cars::car()) Add("cards of " + car->id, user.InventoryData().GetNumberOfCarCards(car));

    Add("level", user.UserLevel());
    Add("level points", user.LevelPoints());
    Add("bonus upgrade points", user.BonusUpgradePoints());
    Add("has reached a new level", user.IsLevelUpPending());
    Add("has free repairs", user.InFreeRepairPeriod());

    Add("name", user.DisplayName());
    Add("country", user.CountryCode());
    Add("avatar", user.InBuiltAvatarID());
    Add("age", user.GetAge());
  }

  void AddCar(UserCarData& car) {
    // The lines use the id of the car and not the guid under which the profile stores it.
    const std::string name = car.CarID() + ", ";
    AddDeviceValue(name + "is new", car.IsNew());
    Add(name + "is lent", car.IsSpecialCar());
    Add(name + "upgrade level", car.GetUpgradeLevel());
    Add(name + "performance index", car.CurrentPerformanceIndex());

    Add(name + "damage", car.Damage());
    Add(name + "repair cost", car.RepairCost());
    // Divided into seconds, unlike the other times in the list, which stay in ticks.
    Add(name + "end of the repair (s)", car.TimeRepairFinished() / engine::Clock::TicksPerSecond);

    Add(name + "preset", car.InitialPreset());
    // The whole look is one value, so a change to a detail replaces this line.
    Add(name + "look", car.CarCustomiseData().Serialize());
    // The index in the name keeps two saved looks apart even if they are identical; otherwise the
    // set would merge their lines.
    for (int i = 0; i < car.GetFavouriteCount(); ++i)
      Add(name + "saved look " + std::to_string(i), car.GetFavourite(i)->CustomiseData().Serialize());
    Add(name + "slots for looks", car.GetAllowedFavouriteSlots());
    Add(name + "price of the next slot for looks", car.GetNextFavouriteSlotCost());

    // Looks at the parts that exist for this car and lists those that the player owns. A part that
    // isn't owned has no line.
    for (Row<DPart> part : DPart::GetPartsForCar(car.DCar())) {
      if (!car.IsPartOwned(part)) continue;
      // The id is the value here, so several lines share the name "part" and differ in what
      // follows. In the next line the id has to be in the name, because the value is only 0 or 1.
      Add(name + "part", part->id);
      AddDeviceValue(name + part->id + " is new", car.IsPartNew(part));
    }
  }

  void AddCases() {
    const UserCaseData& cases = user.CaseData();
    for (int slot = 0; slot < UserCaseData::CaseSlotsMax; ++slot) {
      const auto held = cases.GetSlotCase(slot);
      // An empty slot adds no lines. The others keep their numbers, which count from 0.
      if (!held) continue;
      const std::string name = "case slot " + std::to_string(slot) + ", ";
      Add(name + "case", held->Case->id);
      Add(name + "league", held->caseLeague);
      Add(name + "can be opened at", cases.GetTimeWhenSlotClaimable(slot));
    }
    // Shows only the case that is next, not how many wait behind it. The id of the pending case is
    // included, so two waiting cases of the same kind can be told apart.
    if (const auto next = cases.GetNextPendingSlotCase()) Add("case without a slot", next->PendingID + " " + next->Case->id);
    if (const auto next = cases.GetNextPendingInstantCase()) {
      Add("case to open", next->PendingID + " " + next->Case->id);
      Add("case to open has contents", next->HasGenerated);
    }
    // The cast writes the enumeration as its number, as in the other lines with int(). Reordering
    // such an enumeration therefore changes the list.
    Add("next case of a race", int(cases.GetNextSlotCaseType()));
    Add("next case for stars", cases.GetNextMissionCase()->id);
    Add("price of the next case for stars", cases.GetNextMissionCaseStars());
  }

  void AddGifts() {
    const UserGiftsData& gifts = user.GiftsData();
    // There may be no current gifts, in which case the value is empty.
    Add("gifts", IDOf(gifts.CurrentGifts()));
    Add("gifts end at", gifts.TimeGiftsReset());
    Add("next gift", gifts.NextGiftSlot());
    Add("next gift can be claimed", gifts.IsNextGiftClaimable());
    Add("next gift can be claimed at", gifts.TimeNextGiftClaimable());
  }

  void AddMissions() {
    const UserMissionsData& missions = user.MissionsData();
    Add("open missions", missions.ActiveMissions());
    Add("cleared missions", missions.TotalMissionsCleared());
    AddDeviceValue("has unseen missions", missions.AreAnyMissionsUnseen());
    Add("has new missions", missions.AreAnyMissionsNew());
    Add("can get new missions", missions.AreNewMissionsReady());
    Add("next missions at", missions.MissionsRefresh());
    Add("mission skip is free", missions.IsSkipFree());
    Add("mission skip, price", missions.SkipCost());
    Add("mission skip is free at", missions.SkipExpires());
    // Entries of the board can be null and are skipped. The name of a mission's lines comes from
    // its own Slot(), not from its position in this loop.
    for (auto& mission : missions.GetMissions())
      if (mission) AddMission(*mission);
  }

  void AddMission(MissionData& mission) {
    const std::string name = "mission " + std::to_string(mission.Slot()) + ", ";
    Add(name + "id", mission.Mission()->id);
    Add(name + "difficulty", mission.DifficultyPI());
    Add(name + "attempts", mission.Attempts());
    Add(name + "progress", mission.Progress());
    AddDeviceValue(name + "last seen progress", mission.LastSeenProgress());
    // Whether there is progress that the server doesn't have yet. This is listed even without
    // device values, so a list made before sending can differ from one made afterwards.
    Add(name + "has unsent progress", mission.HasProgressChanged());
    Add(name + "required progress", mission.Required());
    Add(name + "is claimed", mission.IsClaimed());

    Add(name + "required car", mission.RestrictedCarID());
    Add(name + "required type of car", int(mission.RestrictedCarType()));
    Add(name + "required tier of car", int(mission.RestrictedCarTier()));
    // Names the car by its GUID, whereas AddCar uses its CarID. If no car has been used yet, the
    // value is empty.
    Add(name + "last car", mission.LastCarUsed() ? mission.LastCarUsed()->GUID() : "");

    Add(name + "gold", mission.GetGoldAmount());
    Add(name + "stars", mission.GetStarsAmount());
    Add(name + "cards", mission.GetCardsAmount());
  }

  void AddStories() {
    const UserMissionsData& missions = user.MissionsData();
    // Lists each story of the sheet, whether or not the player has begun it.
    for (Row<DMissionArc> story : Data_Missions::MissionArcs()) {
      // Chapter and progress count from 0 here but from 1 on the server: if it sends chapter 2 and
      // progress 3, the lines show 1 and 2.
      Add("story " + story->id + ", chapter", missions.GetMissionArcChapter(story));
      Add("story " + story->id + ", progress", missions.GetMissionArcProgress(story));
      Add("story " + story->id + ", other missions first", missions.GetNumberOfFillersForArc(story));
    }
    for (Row<DStoryCharacter> character : Data_UI::Character())
      Add("relationship with " + character->id, missions.GetCharacterProgressPoints(character->id));
  }

  void AddStore() {
    // Also contains offers that haven't begun, so the times can be those of an offer that the
    // player can't buy yet.
    for (auto& offer : user.StoreData().OffersAvailable()) {
      const std::string name = "offer " + offer->Name + ", ";
      Add(name + "was seen", offer->HasSeen());
      Add(name + "was bought", offer->IsPurchased());
      Add(name + "begins at", offer->StartTime);
      Add(name + "ends at", offer->EndTime);
    }
    // Of the store's sections, only the cards are listed. The price is the bare amount, without
    // its currency.
    for (auto& card : user.StoreData().Cards()) {
      const std::string name = "card offer " + std::to_string(card->ID) + ", ";
      Add(name + "car", card->Car->id);
      Add(name + "price", card->Cost.Value);
      Add(name + "was bought", card->IsPurchased);
    }
    Add("unread news", user.NewsData().UnreadNewsCount());
  }

  void AddSettings() {
    // The settings are static members of UserSettingsData, so they aren't read through the user
    // like the other values.
    Add("steering", int(UserSettingsData::SteerControls()));
    Add("boost controls", int(UserSettingsData::BoostControls()));
    Add("uses kilometres", UserSettingsData::MetricUnits());
    Add("allows push messages", UserSettingsData::PushNotifications());
    Add("has consented to the terms", UserSettingsData::GDPR_HasConsented());
    // Tutorials are named by their number in the enumeration, and the value is the step that has
    // been reached. Inserting a tutorial before others shifts the numbers of those that follow.
    for (int i = 0; i < int(Tutorial::MAX); ++i)
      Add("tutorial " + std::to_string(i), user.TutorialData().GetTutorialProgress(Tutorial(i)));
  }

  void AddRaces() {
    const UserProgressData& progress = user.ProgressData();
    Add("race skip is free", progress.IsSkipFree());
    Add("race skip, price", progress.SkipCost());
    Add("race skip is free at", progress.SkipExpires());
    for (Row<DVersus> mode : Data_Gameplay::Versus()) {
      const auto versus = progress.GetVersusInfo(mode);
      // A mode for which the profile has no information adds no lines, rather than lines with
      // zeros.
      if (!versus) continue;
      const std::string name = mode->id + ", ";
      Add(name + "league", versus->TierID());
      // Both leagues can be missing, for instance when no prize is pending, so they go through
      // IDOf.
      Add(name + "best league", IDOf(versus->BestLeague()));
      Add(name + "league with a prize", IDOf(versus->PendingPrizeLeague()));
      Add(name + "score", versus->Score());
      Add(name + "rank", versus->Rank());
    }
  }

  // Goes through the sheets of the three kinds of events and lists those for which the profile
  // holds information. The helpers take references, so the null checks have to happen here. The
  // names passed to them already end with a comma and a space.
  void AddEvents() {
    const UserProgressData& progress = user.ProgressData();
    for (Row<DChallenge> row : Data_Gameplay::Challenges())
      if (const auto challenge = progress.GetChallengeInfo(row)) AddChallenge(row->id + ", ", *challenge);
    for (Row<DChainEvent> row : Data_Events::ChainEvents())
      if (const auto chain = progress.GetChainEventInfo(row)) AddChainEvent(row->id + ", ", *chain);
    for (Row<DSpecialEvent> row : Data_Series::Series())
      if (const auto series = progress.GetSpecialEventInfo(row)) AddSeries(row->id + ", ", *series);
  }
  void AddChallenge(const std::string& name, ChallengeInfo& challenge) {
    Add(name + "rank", challenge.Rank());
    Add(name + "score", challenge.Score());
    Add(name + "can earn cash", challenge.CanEarnCash());
    Add(name + "has a prize", challenge.HasPrize());
    Add(name + "has an offer", challenge.HasOffer());
    Add(name + "ends at", challenge.TimeExpires());
  }
  void AddChainEvent(const std::string& name, ChainEventInfo& chain) {
    Add(name + "was joined", chain.HasEnteredEvent());
    Add(name + "state", int(chain.State()));
    Add(name + "score", chain.TotalBestScore());
    Add(name + "has a prize", chain.HasPrize());
    Add(name + "ends at", chain.TimeExpires());
  }
  void AddSeries(const std::string& name, SpecialEventInfo& series) {
    Add(name + "was joined", series.HasEnteredEvent());
    Add(name + "round", series.CurrentRoundIndex());
    Add(name + "race", series.CurrentRaceIndex());
    Add(name + "progress", series.GetTotalProgress());
    // Empty if there is no case to claim.
    Add(name + "case to claim", IDOf(series.ClaimableCase()));
    Add(name + "ends at", series.TimeExpires());
  }

  // Like the other members, this is initialised before the body of the constructor runs, so the
  // Add methods can already use it there. It refers to the live profile and not to a copy; only
  // the finished lines are independent of later changes.
  UserData& user = Storage::User();
  const bool listsDeviceValues;
};

}  // namespace

// The lister is a temporary, so its lines are moved into the result and not copied.
std::set<std::string> ListVisibleProfile(DeviceValues deviceValues) { return ProfileLister(deviceValues).lines; }
