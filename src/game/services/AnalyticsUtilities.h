#pragma once
#include <string>
#include "engine/core/EnumNames.h"
#include "engine/core/Maths.h"

class DCar;

namespace Analytics {

// The numbers by which the services know what comes along with an event: texts, and figures
ENUM(DimensionIndexes, NONE, DAY, LAUNCH_TYPE, APP_INFORMATION, BUILD_TAG, DEVICE_MODEL, GAME_CONFIGURATION, TUTORIAL_PROGRESSION,
    GAME_MODE, TRACK_ID, ORIENTATION, TEMPLATE_DIFFICULTY, PREFAB_DIFFICULTY = 11, LOCATION, CAR_NAME, CAR_TIER, TYPE, CASES_STATE,
    SERVER_USER_ID, RACE_COUNTS, LOW_FPS_LOG, AVG_FPS_LOG, CURRENCY_CODE, OPPONENT_TYPE, RACE_MODE, RACE_ID, TOS_PP_EULA,
    LEVEL_PROGRESSION, INITIAL_CONTROL_SCHEME, CASE_ORIGIN, CASHCAP_DISTANCE, CASHCAP_TAKEDOWN, GRACE_PERIOD)
ENUM(MetricIndexes, NONE, ADS, PURCHASES, PURCHASE_VALUE, LEVEL, CAR_LEVEL, CAR_COUNT, CASH_TOTAL, CASH_TRANSACTION, GOLD_TOTAL,
    GOLD_TRANSACTION, TIME, TAKEDOWNS, SCORE, CHECKPOINTS, DISTANCE, CRASHES, COUNT, RANDOM_NAMES_COUNT = 17, CARD_COUNT = 17,
    DAILY_MISSION_CLAIM_COUNT = 17, DAILY_MISSION_COMPLETE_COUNT = 17, DAILY_GIFT_CLAIM_COUNT = 17, FPS_LOG_INDEX = 20, PRICE,
    TAKEDOWN_TARGET, RESPECT_LEVEL_1P, RESPECT_LEVEL_4P, STARS, AGE, CASE_AD_VIEWS)
ENUM(VersusRacerType, NA, Newbie, Seeded, Human)

// A figure that outlasts the run.
template <class T> struct StoredCount {
  const char* key;
  T Get() const;
  void Set(T to) const;
  void Add(T more) const { Set(Get() + more); }
};

// What is sent along with every event of the analytics services. The game sets what only it knows just before it logs an event;
// the rest is asked of the profile and the race when the event is put together.
class Utilities {
 public:
  // ---- of this event
  static inline std::string CAR_NAME, CAR_TIER, TYPE;  // the car it was for; or the type is a case's
  static inline std::string RACE_ID;                   // when there is no race any more
  static inline std::string CASE_ORIGIN, CURRENCY_CODE;
  static inline std::string GRACE_PERIOD;  // "TRUE": the race ended after its round; told once
  static inline VersusRacerType versusRacerType = VersusRacerType::NA;
  static inline int AGE = 0, CASE_AD_VIEWS = 0;
  static inline float TIME = 0;  // ms that the event took

  // ---- of this purchase or reward
  static inline int TRANSACTION_CASH = 0, TRANSACTION_GOLD = 0, COUNT = 0;
  static inline float PRICE = 0;

  // ---- of this race
  static inline int TAKEDOWNS = 0, CHECKPOINTS = 0, SCORE = 0, CRASHES = 0;
  static inline float DISTANCE = 0;               // m
  static inline std::string TEMPLATE_DIFFICULTY;  // of the piece of road on which the player crashed: "Easy"
  static inline engine::Vector3 LOCATION{0};      // and where on it

  // ---- of this player, for good
  static const StoredCount<int> ADS, PURCHASES, DAILY_MISSION_COMPLETE_COUNT, DAILY_MISSION_CLAIM_COUNT, DAILY_GIFT_CLAIM_COUNT;
  static const StoredCount<float> PURCHASE_VALUE;

  static void UpdateTime(int64_t time);  // of the server, s since 1970
  static std::string GetDimensionValue(DimensionIndexes which);
  static float GetMetricValue(MetricIndexes which);
  static void SetCar(const DCar& car);
  static void ClearRaceCounts();
  static void ClearTransactionCounts() {
    TRANSACTION_CASH = TRANSACTION_GOLD = COUNT = 0;
    PRICE = 0;
  }
};

}  // namespace Analytics
