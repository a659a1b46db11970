#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/Routine.h"
#include "engine/core/Value.h"
#include "game/data/DData.h"
#include "game/services/AnalyticsUtilities.h"

class DGoldPack;

// An event that the game reports to its analytics services. Its row says what it is called, who hears of it, and which texts and
// figures come along; those are taken as they stand when it is logged. Records wait in a queue, and leave it only while the player
// has agreed and is old enough; who waits too long is dropped, the oldest first.
class DTracking : public DData {
 public:
  ENUM_IN_CLASS(eTrackingType, ga_screen, ga_event, ga_purchase)
  using Texts = std::vector<std::string>;
  static constexpr size_t maxQueue = 256;

  std::string screenName, eventCategory, eventAction, eventLabel;
  int64_t eventValue = 0;
  bool isTimed = false;
  bool ga = false;                       // to the web analytics
  bool pf = false, pfMandatory = false;  // to the back end; as soon as the player is signed in there, which takes consent
  bool ad = false, adTrackOnce = false;  // to the attribution service
  std::string adID;
  bool fb = false;
  Texts dimensions, metrics;
  std::vector<Analytics::DimensionIndexes> eDimensions;
  std::vector<Analytics::MetricIndexes> eMetrics;

  void Init() override;

  // What is given is added to the row's own texts, each after " - ".
  void LogEvent(const Texts& category, const Texts& action = {}, const Texts& label = {}, int64_t value = 0) const;
  void LogScreen(const Texts& name = {}) const;
  void LogPurchase(const std::string& name, const std::string& sku, const std::string& transactionID,
      const std::string& affiliation, double price, const std::string& currencyCode, Row<DGoldPack> goldPack) const;

  static bool Enabled();
  static engine::Routine StartTrackingQueue();  // sends what waits, one record of each queue every quarter of a second
  static void ApplyConsent();                   // after the player's age or consent has changed
  static void TellAttributionOfFacebook();      // that the player has signed in there: no row stands for it

 private:
  engine::Value Extras() const;
  void TellAttribution(double revenue = 0, const std::string& currency = "", const std::string& transaction = "") const;
};
