#pragma once
#include <cstdint>
#include <string>
#include "engine/core/EnumNames.h"
#include "engine/core/Maths.h"

class DCar;

namespace Analytics {

// The services' numbers for the values that accompany an event. Dimensions are texts, metrics are numbers. The names that share the
// number 11 or 17 are labels of the same value, for different events.
ENUM(DimensionIndexes, NONE, DAY, LAUNCH_TYPE, APP_INFORMATION, BUILD_TAG, DEVICE_MODEL, GAME_CONFIGURATION, TUTORIAL_PROGRESSION,
    GAME_MODE, TRACK_ID, ORIENTATION, TEMPLATE_DIFFICULTY, PREFAB_DIFFICULTY = 11, LOCATION, CAR_NAME, CAR_TIER, TYPE, CASES_STATE,
    SERVER_USER_ID, RACE_COUNTS, LOW_FPS_LOG, AVG_FPS_LOG, CURRENCY_CODE, OPPONENT_TYPE, RACE_MODE, RACE_ID, TOS_PP_EULA,
    LEVEL_PROGRESSION, INITIAL_CONTROL_SCHEME, CASE_ORIGIN, CASHCAP_DISTANCE, CASHCAP_TAKEDOWN, GRACE_PERIOD)
ENUM(MetricIndexes, NONE, ADS, PURCHASES, PURCHASE_VALUE, LEVEL, CAR_LEVEL, CAR_COUNT, CASH_TOTAL, CASH_TRANSACTION, GOLD_TOTAL,
    GOLD_TRANSACTION, TIME, TAKEDOWNS, SCORE, CHECKPOINTS, DISTANCE, CRASHES, COUNT, RANDOM_NAMES_COUNT = 17, CARD_COUNT = 17,
    DAILY_MISSION_CLAIM_COUNT = 17, DAILY_MISSION_COMPLETE_COUNT = 17, DAILY_GIFT_CLAIM_COUNT = 17, FPS_LOG_INDEX = 20, PRICE,
    TAKEDOWN_TARGET, RESPECT_LEVEL_1P, RESPECT_LEVEL_4P, STARS, AGE, CASE_AD_VIEWS)
// The opponents of a versus race: weak computer opponents for new players, regular ones, or recorded players.
ENUM(VersusRacerType, NA, Newbie, Seeded, Human)

// A number that is kept across runs.
template <class T> struct StoredCount {
  const char* key;
  T Get() const;
  void Set(T to) const;
  void Add(T amount) const { Set(Get() + amount); }
};

// Provides the values that accompany every analytics event. The game sets the members below just before it logs an event; all other
// values are read from the profile and the race. Most members are named after their dimension or metric.
class Utilities {
 public:
  // ---- for the current event
  static inline std::string CAR_NAME;
  static inline std::string CAR_TIER;
  static inline std::string TYPE;     // type of the car or case that the event is about
  static inline std::string RACE_ID;  // used when no race is loaded
  static inline std::string CASE_ORIGIN;
  static inline std::string CURRENCY_CODE;
  static inline std::string GRACE_PERIOD;  // "TRUE" if the race ended after its round had; sent once
  static inline VersusRacerType versusRacerType = VersusRacerType::NA;
  static inline int AGE = 0;
  static inline int CASE_AD_VIEWS = 0;
  static inline float TIME = 0;  // ms that the event took

  // ---- for the current purchase or reward
  static inline int TRANSACTION_CASH = 0;
  static inline int TRANSACTION_GOLD = 0;
  static inline int COUNT = 0;
  static inline float PRICE = 0;

  // ---- for the current race
  static inline int TAKEDOWNS = 0;
  static inline int CHECKPOINTS = 0;
  static inline int SCORE = 0;
  static inline int CRASHES = 0;
  static inline float DISTANCE = 0;               // m
  static inline std::string TEMPLATE_DIFFICULTY;  // difficulty of the track piece on which the player crashed, such as "Easy"
  static inline engine::Vector3 LOCATION{0};      // position of the crash on that piece

  // ---- for the player, stored
  static const StoredCount<int> ADS;
  static const StoredCount<int> PURCHASES;
  static const StoredCount<int> DAILY_MISSION_COMPLETE_COUNT;
  static const StoredCount<int> DAILY_MISSION_CLAIM_COUNT;
  static const StoredCount<int> DAILY_GIFT_CLAIM_COUNT;
  static const StoredCount<float> PURCHASE_VALUE;

  static void UpdateTime(int64_t time);                              // server time, in s since 1970
  static std::string GetDimensionValue(DimensionIndexes dimension);  // reading GRACE_PERIOD also clears it
  static float GetMetricValue(MetricIndexes metric);
  static void SetCar(const DCar& car);
  static void ClearRaceCounts();
  static void ClearTransactionCounts() {
    TRANSACTION_CASH = TRANSACTION_GOLD = COUNT = 0;
    PRICE = 0;
  }
};

}  // namespace Analytics
