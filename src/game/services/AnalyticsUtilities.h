#pragma once
#include <cstdint>
#include <string>
#include "engine/core/EnumNames.h"
#include "engine/core/Maths.h"
#include "engine/core/Static.h"

class DCar;

namespace Analytics {

// The services' numbers for the values that accompany an event. Dimensions are texts, metrics are numbers. Names with the same
// number label the same value in different events: TEMPLATE_DIFFICULTY and PREFAB_DIFFICULTY, for example, or COUNT and all names
// with "= 17".
ENUM(DimensionIndexes, NONE, DAY, LAUNCH_TYPE, APP_INFORMATION, BUILD_TAG, DEVICE_MODEL, GAME_CONFIGURATION, TUTORIAL_PROGRESSION,
    GAME_MODE, TRACK_ID, ORIENTATION, TEMPLATE_DIFFICULTY, PREFAB_DIFFICULTY = 11, LOCATION, CAR_NAME, CAR_TIER, TYPE, CASES_STATE,
    SERVER_USER_ID, RACE_COUNTS, LOW_FPS_LOG, AVG_FPS_LOG, CURRENCY_CODE, OPPONENT_TYPE, RACE_MODE, RACE_ID, TOS_PP_EULA,
    LEVEL_PROGRESSION, INITIAL_CONTROL_SCHEME, CASE_ORIGIN, CASHCAP_DISTANCE, CASHCAP_TAKEDOWN, GRACE_PERIOD)
ENUM(MetricIndexes, NONE, ADS, PURCHASES, PURCHASE_VALUE, LEVEL, CAR_LEVEL, CAR_COUNT, CASH_TOTAL, CASH_TRANSACTION, GOLD_TOTAL,
    GOLD_TRANSACTION, TIME, TAKEDOWNS, SCORE, CHECKPOINTS, DISTANCE, CRASHES, COUNT, RANDOM_NAMES_COUNT = 17, CARD_COUNT = 17,
    DAILY_MISSION_CLAIM_COUNT = 17, DAILY_MISSION_COMPLETE_COUNT = 17, DAILY_GIFT_CLAIM_COUNT = 17, FPS_LOG_INDEX = 20, PRICE,
    TAKEDOWN_TARGET, RESPECT_LEVEL_1P, RESPECT_LEVEL_4P, STARS, AGE, CASE_AD_VIEWS)
// The opponents of a versus race: weak computer opponents for new players, regular computer opponents, or recorded players.
ENUM(VersusRacerType, NA, Newbie, Seeded, Human)

// A number that is kept across runs, and starts at 0.
template <class T> struct StoredCount {
  const char* key;
  T Get() const;
  void Set(T to) const;
  void Add(T amount) const { Set(Get() + amount); }
};

// The values that accompany every analytics event: its dimensions and metrics. The game sets the members below just before it logs
// an event; all other values are read from the profile and the race. Most members are named after their dimension or metric.
class Utilities {
 public:
  // ---- for the current event. They stay until the game sets them for another event.
  static engine::Static<std::string> CAR_NAME;
  static engine::Static<std::string> CAR_TIER;
  static engine::Static<std::string> TYPE;     // type of the car or case that the event is about
  static engine::Static<std::string> RACE_ID;  // used when no race is loaded
  static engine::Static<std::string> CASE_ORIGIN;
  static engine::Static<std::string> CURRENCY_CODE;
  // "TRUE" if the race ended later than its challenge's round. The next event that contains this value clears it.
  static engine::Static<std::string> GRACE_PERIOD;
  static engine::Static<VersusRacerType> versusRacerType;
  static engine::Static<int> AGE;  // years, as entered in the age gate
  static engine::Static<int> CASE_AD_VIEWS;
  static engine::Static<float> TIME;  // ms: duration of the call or race, or waiting time that an advert saved

  // ---- for the current purchase or reward. DTracking resets them after each event (ClearTransactionCounts).
  static engine::Static<int> TRANSACTION_CASH;
  static engine::Static<int> TRANSACTION_GOLD;
  static engine::Static<int> COUNT;  // number of cards in the purchase or reward, or of other items that the event is about
  static engine::Static<float> PRICE;

  // ---- for the current race. ClearRaceCounts resets the numbers at its start.
  static engine::Static<int> TAKEDOWNS;
  static engine::Static<int> CHECKPOINTS;
  static engine::Static<int> SCORE;
  static engine::Static<int> CRASHES;
  static engine::Static<float> DISTANCE;  // m
  // Difficulty of the track piece on which the player crashed, such as "Easy", and the position of the crash on that piece
  static engine::Static<std::string> TEMPLATE_DIFFICULTY;
  static engine::Static<engine::Vector3> LOCATION;

  // ---- for the player, kept across runs
  static const StoredCount<int> ADS;
  static const StoredCount<int> PURCHASES;
  static const StoredCount<int> DAILY_MISSION_COMPLETE_COUNT;
  static const StoredCount<int> DAILY_MISSION_CLAIM_COUNT;
  static const StoredCount<int> DAILY_GIFT_CLAIM_COUNT;
  static const StoredCount<float> PURCHASE_VALUE;

  // ---- functions

  static std::string GetDimensionValue(DimensionIndexes dimension);
  static float GetMetricValue(MetricIndexes metric);
  static void SetCar(const DCar& car);  // sets CAR_NAME, CAR_TIER and TYPE
  static void ClearRaceCounts();
  static void ClearTransactionCounts();
  // Counts the days on which the game was played, and resets the daily counts on a new day. time: the server's, in s since 1970
  static void UpdateTime(int64_t time);
};

}  // namespace Analytics
