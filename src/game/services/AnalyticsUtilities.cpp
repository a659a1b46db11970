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
template struct StoredCount<int>;
template struct StoredCount<float>;

const StoredCount<int> Utilities::ADS{"ga_ads"}, Utilities::PURCHASES{"ga_purchases"},
    Utilities::DAILY_MISSION_COMPLETE_COUNT{"ga_dailyMissionCompleteCount"},
    Utilities::DAILY_MISSION_CLAIM_COUNT{"ga_dailyMissionClaimCount"}, Utilities::DAILY_GIFT_CLAIM_COUNT{"ga_dailyGiftClaimCount"};
const StoredCount<float> Utilities::PURCHASE_VALUE{"ga_purchase_value"};

void Utilities::SetCar(const DCar& car) {
  CAR_NAME = car.id;
  CAR_TIER = EnumNames<eCarTier>::Of(car.tier);
  TYPE = EnumNames<eCarType>::Of(car.carType);
}

void Utilities::ClearRaceCounts() {
  TAKEDOWNS = CHECKPOINTS = SCORE = CRASHES = 0;
  TIME = DISTANCE = 0;
}

// ---- days played

static constexpr StoredCount<int> daysPlayed{"ga_daysPlayed"};

void Utilities::UpdateTime(int64_t time) {
  constexpr int64_t secondsPerDay = 24 * 60 * 60;
  if (!Storage::Has("account_creationTime")) Storage::Set("account_creationTime", time);
  const int64_t creationTime = Storage::Get("account_creationTime", time), lastTime = Storage::Get("account_lastTimeCall", time);
  if (creationTime >= time) daysPlayed.Set(1);
  else if (lastTime / secondsPerDay < time / secondsPerDay) {
    daysPlayed.Add(1);
    DAILY_GIFT_CLAIM_COUNT.Set(0);
    DAILY_MISSION_CLAIM_COUNT.Set(0);
  }
  Storage::Set("account_lastTimeCall", time);
}

// ---- dimensions

namespace {

UserData& User() { return Storage::User(); }
std::string TwoDecimals(float value) { return FormatNumber(double(value), "F2"); }
std::string Bool(bool value) { return value ? "True" : "False"; }

template <class... T> std::string InBraces(const T&... values) {
  std::string text;
  for (const std::string& value : {std::string(values)...}) text += (text.empty() ? "{" : ",") + value;
  return text + "}";
}

std::string ControlScheme(const char* ifNotSet) {
  const int scheme = Storage::Get("ga_initial_control_scheme", -2);  // -2: nothing stored yet
  if (scheme == -2) return "UNKNOWN";
  return scheme < 0 ? ifNotSet : std::string(EnumNames<KovraEngine::eSteeringType>::Of(KovraEngine::eSteeringType(scheme)));
}

std::string Configuration() {
  using Settings = UserSettingsData;
  return InBraces(TwoDecimals(Settings::ControlSensitivty()), TwoDecimals(Settings::SfxVolume()),
      TwoDecimals(Settings::MusicVolume()), EnumNames<KovraEngine::eBoostControlType>::Of(Settings::BoostControls()),
      Bool(Settings::DragSteeringFlippedControls()), Bool(Settings::MetricUnits()), Bool(Settings::Notifications()),
      Bool(Settings::PushNotifications()), Settings::Quality()->id);
}

std::string SlotState(int slot) {
  const UserCaseData& cases = User().CaseData();
  if (!cases.IsSlotFilled(slot)) return "Empty";
  if (cases.IsSlotClaimable(slot)) return "Availible";
  return cases.IsSlotActive(slot) ? "Unlocking" : "Locked";
}

std::string CashCap(Row<DGameMode> challenge) {
  const auto info = Progress().GetChallengeInfo(challenge);
  if (!info) return "UNKNOWN";
  return info->CanEarnCash() ? "FALSE" : "TRUE";
}

std::string RaceMode() {
  const Row<DGameMode> mode = Progress().currentGameMode;
  const Row<DRace> race = Progress().currentRace;
  if (mode && mode->GameMode() == eGameMode::Challenge) return mode->GetEnglishSplit(0);
  return mode && race ? std::string(EnumNames<DRace::eRaceMode>::Of(race->raceMode)) : "unknown";
}

std::string CurrentRaceID() {
  const Row<DRace> race = GameEngine::IsInstantiated() ? Row<DRace>(GameEngine::currentRace) : nullptr;
  return race ? race->id : Utilities::RACE_ID;
}

std::string OpponentType() {
  const Row<DRace> race = Progress().currentRace;
  if (!race || !Progress().GetVersusInfo(Progress().currentGameMode)) return "NA";
  return std::string(EnumNames<VersusRacerType>::Of(Utilities::versusRacerType));
}

}  // namespace

std::string Utilities::GetDimensionValue(DimensionIndexes dimension) {
  using enum DimensionIndexes;
  const Row<DRace> race = Progress().currentRace;
  switch (dimension) {
    case DAY: return std::to_string(daysPlayed.Get());
    case LAUNCH_TYPE: return "Organic";
    case APP_INFORMATION:
      return InBraces(Version::versionPublic(), std::to_string(Version::versionBuild()), Version::branch, Version::server,
          "NOT SET", ControlScheme("NOT SET"));
    case BUILD_TAG: return Version::versionLabel;
    case DEVICE_MODEL: return Device::Model();
    case GAME_CONFIGURATION: return Configuration();
    case TUTORIAL_PROGRESSION: return TwoDecimals(FTUETracker::GetFTUECompletetion());
    case GAME_MODE:
      return Progress().currentGameMode ? std::string(EnumNames<eGameMode>::Of(Progress().currentGameMode->GameMode())) : "unknown";
    case TRACK_ID: return race ? race->level : "unknown";
    case ORIENTATION: return Screen::IsPortrait() ? "Portrait" : "Landscape";
    case DimensionIndexes::TEMPLATE_DIFFICULTY: return Utilities::TEMPLATE_DIFFICULTY;
    case DimensionIndexes::LOCATION:
      return "(" + TwoDecimals(Utilities::LOCATION.x) + ", " + TwoDecimals(Utilities::LOCATION.y) + ", " +
          TwoDecimals(Utilities::LOCATION.z) + ")";
    case DimensionIndexes::CAR_NAME: return Utilities::CAR_NAME;
    case DimensionIndexes::CAR_TIER: return Utilities::CAR_TIER;
    case DimensionIndexes::TYPE: return Utilities::TYPE;
    case CASES_STATE: return InBraces(SlotState(0), SlotState(1), SlotState(2), SlotState(3));
    // Hashed, since anyone who knows the id could play as this player.
    case SERVER_USER_ID: return ToHex(Md5(Storage::ServerSettings().DeviceID()));
    case RACE_COUNTS: return Progress().FormattedRaceStats();
    case DimensionIndexes::CURRENCY_CODE: return Utilities::CURRENCY_CODE;
    case OPPONENT_TYPE: return OpponentType();
    case RACE_MODE: return RaceMode();
    case DimensionIndexes::RACE_ID: return CurrentRaceID();
    case LEVEL_PROGRESSION:
      return std::to_string(User().LevelPoints()) + "/" +
          std::to_string(DUserLevel::GetLevelData(User().UserLevel())->totalToNextLevel);
    case INITIAL_CONTROL_SCHEME: return ControlScheme("NOT SET");
    case DimensionIndexes::CASE_ORIGIN: return Utilities::CASE_ORIGIN;
    case CASHCAP_DISTANCE: return CashCap(Data_Gameplay::Challenges().Daily_Distance());
    case CASHCAP_TAKEDOWN: return CashCap(Data_Gameplay::Challenges().Daily_Takedown());
    case DimensionIndexes::GRACE_PERIOD: return std::exchange(Utilities::GRACE_PERIOD, "");
    default: return "UNKNOWN";
  }
}

// ---- metrics

static float CarLevel() {
  const auto car = GameEngine::IsInstantiated() ? GameEngine::PlayerCar() : nullptr;
  if (!car || !car->ghost || !GameEngine::currentRace) return 0;
  const auto owned = User().GarageData().GetTypeOfCarFromGarage(car->ghost->DCar(), LoanedCars::Exclude);
  return owned ? float(owned->GetUpgradeLevel() + 1) : -1;
}

static float Respect(Row<DGameMode> versus) {
  const auto info = Progress().GetVersusInfo(versus);
  return info ? float(info->Score()) : 0;
}

float Utilities::GetMetricValue(MetricIndexes metric) {
  using enum MetricIndexes;
  const UserInventoryData& wallet = User().InventoryData();
  const Row<DRace> race = Progress().currentRace;
  switch (metric) {
    case MetricIndexes::ADS: return float(Utilities::ADS.Get());
    case MetricIndexes::PURCHASES: return float(Utilities::PURCHASES.Get());
    case MetricIndexes::PURCHASE_VALUE: return Utilities::PURCHASE_VALUE.Get();
    case LEVEL: return float(User().UserLevel());
    case CAR_LEVEL: return CarLevel();
    case CAR_COUNT: return float(User().GarageData().GetNumberOfCarsInGarage(LoanedCars::Exclude));
    case CASH_TOTAL: return float(wallet.GetCurrencyAmount(eCurrencyType::Cash));
    case CASH_TRANSACTION: return float(TRANSACTION_CASH);
    case GOLD_TOTAL: return float(wallet.GetCurrencyAmount(eCurrencyType::Gold));
    case GOLD_TRANSACTION: return float(TRANSACTION_GOLD);
    case MetricIndexes::TIME: return Utilities::TIME;
    case MetricIndexes::TAKEDOWNS: return float(Utilities::TAKEDOWNS);
    case MetricIndexes::SCORE: return float(Utilities::SCORE);
    case MetricIndexes::CHECKPOINTS: return float(Utilities::CHECKPOINTS);
    case MetricIndexes::DISTANCE: return Utilities::DISTANCE;
    case MetricIndexes::CRASHES: return float(Utilities::CRASHES);
    case MetricIndexes::COUNT: return float(Utilities::COUNT);
    case FPS_LOG_INDEX: return float(Clock::frame);
    case MetricIndexes::PRICE: return Utilities::PRICE;
    case TAKEDOWN_TARGET: return race && race->IsModeTakedown() ? float(race->requiredTakedowns) : -1;
    case RESPECT_LEVEL_1P: return Respect(Data_Gameplay::Versus().Versus_1v1());
    case RESPECT_LEVEL_4P: return Respect(Data_Gameplay::Versus().Versus_4p());
    case STARS: return float(wallet.GetCurrencyAmount(eCurrencyType::Star));
    case MetricIndexes::AGE: return float(Utilities::AGE);
    case MetricIndexes::CASE_AD_VIEWS: return float(Utilities::CASE_AD_VIEWS);
    default: return 0;
  }
}

}  // namespace Analytics
