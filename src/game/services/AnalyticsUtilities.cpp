/*
 * Answers two questions for an analytics event: the text of a dimension and the number of a
 * metric. GetDimensionValue and GetMetricValue pick the source by number: static members that the
 * game fills in beforehand, counts in storage, or the live state of the profile, race and device.
 * The static members hold their last value until they are set or cleared, so setting them has to
 * come before the lookups. UpdateTime maintains the stored count of days that DAY reports.
 */
#include "game/services/AnalyticsUtilities.h"
#include "engine/core/Frame.h"
#include "engine/device/Device.h"
#include "engine/net/Ciphers.h"
#include "engine/text/NumberFormat.h"
#include "engine/window/Screen.h"
#include "game/boot/DQuality.h"
#include "game/boot/Version.h"
#include "game/data/cars/DCar.h"
#include "game/data/player/DUserLevel.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/missions/FTUETracker.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/server/ServerSettings.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"

using namespace engine;

namespace Analytics {

template <class T> T StoredCount<T>::Get() const { return Storage::Get(key, T(0)); }
template <class T> void StoredCount<T>::Set(T to) const { Storage::Set(key, to); }
// Get and Set are defined in this .cpp, so other files can link only the types that are
// instantiated here. A StoredCount of another type needs its own line.
template struct StoredCount<int>;
template struct StoredCount<float>;

// The texts are storage keys. If one is renamed, its count starts again at 0 for existing players.
const StoredCount<int> Utilities::ADS{"ga_ads"};
const StoredCount<int> Utilities::PURCHASES{"ga_purchases"};
const StoredCount<float> Utilities::PURCHASE_VALUE{"ga_purchase_value"};
const StoredCount<int> Utilities::DAILY_MISSION_COMPLETE_COUNT{"ga_dailyMissionCompleteCount"};
const StoredCount<int> Utilities::DAILY_MISSION_CLAIM_COUNT{"ga_dailyMissionClaimCount"};
const StoredCount<int> Utilities::DAILY_GIFT_CLAIM_COUNT{"ga_dailyGiftClaimCount"};

// For the current event.
Static<std::string> Utilities::CAR_NAME, Utilities::CAR_TIER, Utilities::TYPE, Utilities::RACE_ID, Utilities::CASE_ORIGIN,
    Utilities::CURRENCY_CODE, Utilities::GRACE_PERIOD;
Static<VersusRacerType> Utilities::versusRacerType{VersusRacerType::NA};
Static<int> Utilities::AGE, Utilities::CASE_AD_VIEWS;
Static<float> Utilities::TIME;

// For the current purchase or reward.
Static<int> Utilities::TRANSACTION_CASH, Utilities::TRANSACTION_GOLD, Utilities::COUNT;
Static<float> Utilities::PRICE;

// For the current race.
Static<int> Utilities::TAKEDOWNS, Utilities::CHECKPOINTS, Utilities::SCORE, Utilities::CRASHES;
Static<float> Utilities::DISTANCE;
Static<std::string> Utilities::TEMPLATE_DIFFICULTY;
Static<Vector3> Utilities::LOCATION{0.f};

// TYPE also serves events about cases, so the last one to set it before the event wins.
void Utilities::SetCar(const DCar& car) {
  CAR_NAME = car.id;
  CAR_TIER = EnumNames<eCarTier>::Of(car.tier);
  TYPE = EnumNames<eCarType>::Of(car.carType);
}

// Clears TIME as well, which is also used outside races. TEMPLATE_DIFFICULTY and LOCATION keep
// their last values.
void Utilities::ClearRaceCounts() {
  for (auto* count : {&TAKEDOWNS, &CHECKPOINTS, &SCORE, &CRASHES}) *count = 0;
  TIME = 0;
  DISTANCE = 0;
}

void Utilities::ClearTransactionCounts() {
  for (auto* count : {&TRANSACTION_CASH, &TRANSACTION_GOLD, &COUNT}) *count = 0;
  // Set apart from the loop, whose list of pointers can hold only one type, here Static<int>.
  PRICE = 0;
}

// ---- days played

static constexpr StoredCount<int> daysPlayed{"ga_daysPlayed"};

// Days are whole multiples of 86400 s since 1970, so they change at midnight UTC and not 24 hours
// after the last call. With a last time of 86399 and a time of 86400, the division gives 0 and 1:
// a new day after one second.
void Utilities::UpdateTime(int64_t time) {
  constexpr int64_t secondsPerDay = 24 * 60 * 60;
  constexpr const char* creationTimeKey = "account_creationTime";
  constexpr const char* lastTimeKey = "account_lastTimeCall";
  if (!Storage::Has(creationTimeKey)) Storage::Set(creationTimeKey, time);
  // Holds on the call that has just stored the creation time, and on any call whose time isn't
  // later than it. The count of days is then set to 1 instead of being raised.
  const bool isFirstCall = Storage::Get(creationTimeKey, time) >= time;
  // If no last time is stored, the default makes both sides equal, so it isn't a new day.
  const bool isNewDay = Storage::Get(lastTimeKey, time) / secondsPerDay < time / secondsPerDay;
  if (isFirstCall) {
    daysPlayed.Set(1);
  } else if (isNewDay) {
    // Adds 1 however many days have passed, since days without play don't count: from day 10 to
    // day 15 the count rises by 1.
    daysPlayed.Add(1);
    DAILY_GIFT_CLAIM_COUNT.Set(0);
    DAILY_MISSION_CLAIM_COUNT.Set(0);
  }
  // Has to follow the comparison above, which needs the time of the previous call.
  Storage::Set(lastTimeKey, time);
}

// ---- dimensions. The services expect exactly these texts, even "Availible", and both "True" and "TRUE".

static UserData& User() { return Storage::User(); }

namespace {

std::string TwoDecimals(float value) { return FormatNumber(double(value), "F2"); }
std::string Bool(bool value) { return value ? "True" : "False"; }

// Returns a text such as "{0.50,True}".
std::string InBraces(std::initializer_list<std::string> values) {
  // The opening brace is added with the first value, while the text is still empty. The list
  // therefore needs at least one value, and the first must not be the last to arrive: an empty
  // list would give "}".
  std::string text;
  for (const std::string& value : values) text += (text.empty() ? "{" : ",") + value;
  return text + "}";
}

// Returns the steering with which the player started. UserDataSession.cpp stores it at the first sign-in on this device.
std::string InitialControlScheme() {
  constexpr int notSet = -1;     // from an earlier version, in which the player hadn't chosen yet
  constexpr int notStored = -2;  // no player has signed in on this device yet
  const int scheme = Storage::Get("ga_initial_control_scheme", notStored);
  // Has to come before the next test, which -2 would pass too.
  if (scheme == notStored) return "UNKNOWN";
  if (scheme <= notSet) return "NOT SET";
  return std::string(EnumNames<KovraEngine::eSteeringType>::Of(KovraEngine::eSteeringType(scheme)));
}

std::string AppInformation() {
  // The values carry no names, so only their position tells them apart. That is why a value that
  // isn't known still fills its place.
  return InBraces({
      Version::versionPublic(),
      std::to_string(Version::versionBuild()),
      Version::branch,
      Version::server,
      "NOT SET",  // this platform doesn't know the value
      InitialControlScheme(),
  });
}

// As in AppInformation, the order of the values is part of the format. Quality() must return a
// row, since its id is read without a check.
std::string Configuration() {
  using Settings = UserSettingsData;
  const std::string boostControls(EnumNames<KovraEngine::eBoostControlType>::Of(Settings::BoostControls()));
  return InBraces({
      TwoDecimals(Settings::ControlSensitivty()),
      TwoDecimals(Settings::SfxVolume()),
      TwoDecimals(Settings::MusicVolume()),
      boostControls,
      Bool(Settings::DragSteeringFlippedControls()),
      Bool(Settings::MetricUnits()),
      Bool(Settings::Notifications()),
      Bool(Settings::PushNotifications()),
      Settings::Quality()->id,
  });
}

// The order of the tests decides: a slot that is claimable is reported as such even if it also
// counts as active.
std::string SlotState(int slot) {
  const UserCaseData& cases = User().CaseData();
  if (!cases.IsSlotFilled(slot)) return "Empty";
  if (cases.IsSlotClaimable(slot)) return "Availible";
  return cases.IsSlotActive(slot) ? "Unlocking" : "Locked";
}

// Returns "TRUE" if the player has earned the highest cash that the challenge pays on one day.
std::string CashCapState(Row<DGameMode> challenge) {
  const auto info = Progress().GetChallengeInfo(challenge);
  if (!info) return "UNKNOWN";
  // The dimension tells whether the cap is reached, which is the opposite of CanEarnCash.
  return info->CanEarnCash() ? "FALSE" : "TRUE";
}

std::string RaceMode() {
  const Row<DGameMode> mode = Progress().currentGameMode;
  const Row<DRace> race = Progress().currentRace;
  // A challenge is reported by a text of its game mode, so it needs no current race. The other
  // modes need both a mode and a race, or the result is "unknown".
  if (mode && mode->GameMode() == eGameMode::Challenge) return mode->GetEnglishSplit(0);
  return mode && race ? std::string(EnumNames<DRace::eRaceMode>::Of(race->raceMode)) : "unknown";
}

std::string GameModeName() {
  const Row<DGameMode> mode = Progress().currentGameMode;
  return mode ? std::string(EnumNames<eGameMode>::Of(mode->GameMode())) : "unknown";
}

std::string LevelProgress() {
  // The player's level must have a row in the level data, since the result is used without a
  // check. With 120 points of 500, the text is "120/500".
  const int pointsForNextLevel = DUserLevel::GetLevelData(User().UserLevel())->totalToNextLevel;
  return std::to_string(User().LevelPoints()) + "/" + std::to_string(pointsForNextLevel);
}

std::string CrashLocation() {
  const Vector3& location = Utilities::LOCATION;
  return "(" + TwoDecimals(location.x) + ", " + TwoDecimals(location.y) + ", " + TwoDecimals(location.z) + ")";
}

// Asks the running GameEngine first, unlike TRACK_ID and RaceMode, which use the race in Progress.
// IsInstantiated is tested before currentRace is read. RACE_ID steps in if there is no engine or
// it has no race.
std::string CurrentRaceID() {
  const Row<DRace> race = GameEngine::IsInstantiated() ? Row<DRace>(GameEngine::currentRace) : nullptr;
  return race ? race->id : Utilities::RACE_ID;
}

std::string OpponentType() {
  const Row<DRace> race = Progress().currentRace;
  // versusRacerType keeps its value after a versus race, so it is reported only while the current
  // mode has versus info.
  if (!race || !Progress().GetVersusInfo(Progress().currentGameMode)) return "NA";
  return std::string(EnumNames<VersusRacerType>::Of(Utilities::versusRacerType));
}

}  // namespace

// PREFAB_DIFFICULTY has no case of its own: it shares number 11 with TEMPLATE_DIFFICULTY, and a
// second case with the same number wouldn't compile. Dimensions without a case, such as
// LOW_FPS_LOG, give "UNKNOWN".
std::string Utilities::GetDimensionValue(DimensionIndexes dimension) {
  using D = DimensionIndexes;
  const Row<DRace> race = Progress().currentRace;
  switch (dimension) {
    case D::DAY: return std::to_string(daysPlayed.Get());
    case D::LAUNCH_TYPE: return "Organic";  // the only type on this platform
    case D::APP_INFORMATION: return AppInformation();
    case D::BUILD_TAG: return Version::versionLabel;
    case D::DEVICE_MODEL: return Device::Model();
    case D::GAME_CONFIGURATION: return Configuration();
    case D::TUTORIAL_PROGRESSION: return TwoDecimals(FTUETracker::GetFTUECompletetion());
    case D::GAME_MODE: return GameModeName();
    case D::TRACK_ID: return race ? race->level : "unknown";
    case D::ORIENTATION: return Screen::IsPortrait() ? "Portrait" : "Landscape";
    case D::TEMPLATE_DIFFICULTY: return TEMPLATE_DIFFICULTY;
    case D::LOCATION: return CrashLocation();
    case D::CAR_NAME: return CAR_NAME;
    case D::CAR_TIER: return CAR_TIER;
    case D::TYPE: return TYPE;
    case D::CASES_STATE: return InBraces({SlotState(0), SlotState(1), SlotState(2), SlotState(3)});
    // The id is hashed, since anyone who knows it could play as this player.
    case D::SERVER_USER_ID: return ToHex(Md5(Storage::ServerSettings().DeviceID()));
    case D::RACE_COUNTS: return Progress().FormattedRaceStats();
    case D::CURRENCY_CODE: return CURRENCY_CODE;
    case D::OPPONENT_TYPE: return OpponentType();
    case D::RACE_MODE: return RaceMode();
    case D::RACE_ID: return CurrentRaceID();
    case D::LEVEL_PROGRESSION: return LevelProgress();
    case D::INITIAL_CONTROL_SCHEME: return InitialControlScheme();
    case D::CASE_ORIGIN: return CASE_ORIGIN;
    case D::CASHCAP_DISTANCE: return CashCapState(Data_Gameplay::Challenges().Daily_Distance());
    case D::CASHCAP_TAKEDOWN: return CashCapState(Data_Gameplay::Challenges().Daily_Takedown());
    // This lookup changes state: it returns the text and empties GRACE_PERIOD. Asking twice for
    // the same event gives "" the second time.
    case D::GRACE_PERIOD: return std::exchange<std::string>(GRACE_PERIOD, "");  // only the next event contains this value
    default: return "UNKNOWN";
  }
}

// ---- metrics

// Returns the upgrade level of the race's car, from 1 on; 0 if there is no race, and -1 if the player doesn't own the car.
static float CarLevel() {
  const auto car = GameEngine::IsInstantiated() ? GameEngine::PlayerCar() : nullptr;
  if (!car || !car->ghost || !GameEngine::currentRace) return 0;
  // Loaned cars are left out, so racing in one gives -1 unless the garage also holds a car of that
  // type that isn't loaned. Stored upgrade levels start at 0, hence the + 1.
  const auto owned = User().GarageData().GetTypeOfCarFromGarage(car->ghost->DCar(), LoanedCars::Exclude);
  return owned ? float(owned->GetUpgradeLevel() + 1) : -1;
}

// Returns the player's respect, which is the score in versus races.
static float Respect(Row<DGameMode> versus) {
  const auto info = Progress().GetVersusInfo(versus);
  // A result of 0 can mean a score of 0 or that there is no info for this mode.
  return info ? float(info->Score()) : 0;
}

// DAILY_GIFT_CLAIM_COUNT and the other names with number 17 return COUNT, not the stored count of
// the same name. The number to report has to be copied into COUNT before the event.
float Utilities::GetMetricValue(MetricIndexes metric) {
  using M = MetricIndexes;
  const UserInventoryData& wallet = User().InventoryData();
  const Row<DRace> race = Progress().currentRace;
  switch (metric) {
    case M::ADS: return float(ADS.Get());
    case M::PURCHASES: return float(PURCHASES.Get());
    case M::PURCHASE_VALUE: return PURCHASE_VALUE.Get();
    case M::LEVEL: return float(User().UserLevel());
    case M::CAR_LEVEL: return CarLevel();
    case M::CAR_COUNT: return float(User().GarageData().GetNumberOfCarsInGarage(LoanedCars::Exclude));
    // A float holds whole numbers exactly only up to 16777216, so larger amounts are rounded:
    // 16777217 becomes 16777216.
    case M::CASH_TOTAL: return float(wallet.GetCurrencyAmount(eCurrencyType::Cash));
    case M::CASH_TRANSACTION: return float(TRANSACTION_CASH);
    case M::GOLD_TOTAL: return float(wallet.GetCurrencyAmount(eCurrencyType::Gold));
    case M::GOLD_TRANSACTION: return float(TRANSACTION_GOLD);
    case M::TIME: return TIME;
    case M::TAKEDOWNS: return float(TAKEDOWNS);
    case M::SCORE: return float(SCORE);
    case M::CHECKPOINTS: return float(CHECKPOINTS);
    case M::DISTANCE: return DISTANCE;
    case M::CRASHES: return float(CRASHES);
    case M::COUNT: return float(COUNT);
    case M::FPS_LOG_INDEX: return float(Clock::frame);  // puts the events of one run in order
    case M::PRICE: return PRICE;
    // -1 marks a race without a takedown target, or no race at all.
    case M::TAKEDOWN_TARGET: return race && race->IsModeTakedown() ? float(race->requiredTakedowns) : -1;
    case M::RESPECT_LEVEL_1P: return Respect(Data_Gameplay::Versus().Versus_1v1());
    case M::RESPECT_LEVEL_4P: return Respect(Data_Gameplay::Versus().Versus_4p());
    case M::STARS: return float(wallet.GetCurrencyAmount(eCurrencyType::Star));
    case M::AGE: return float(AGE);
    case M::CASE_AD_VIEWS: return float(CASE_AD_VIEWS);
    default: return 0;
  }
}

}  // namespace Analytics
