#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/core/Routine.h"
#include "engine/core/Value.h"
#include "game/data/DData.h"
#include "game/services/AnalyticsUtilities.h"

class DGoldPack;

// Details of an event. Each text consists of parts, which are joined by " - " and appended to the text of the event's row.
struct EventDetails {
  std::vector<std::string> category = {};
  std::vector<std::string> action = {};
  std::vector<std::string> label = {};
  int64_t value = 0;
};

// An event that the game reports to its analytics services. The row defines its name, its recipients, and the values that accompany
// it: dimensions (texts) and metrics (numbers), which are read when the event is logged.
//
// Each report is a record that waits in a queue. Records are only sent while the player consents and is an adult; mandatory records
// are sent while the player is signed in to the back end. A full queue drops its oldest records.
//
// The columns of the recipients:
//   ga   web analytics
//   pf   back end (PlayFab)
//   ad   attribution service, which finds out by which advert players came
class DTracking : public DData {
 public:
  ENUM_IN_CLASS(eTrackingType, ga_screen, ga_event, ga_purchase)  // type of the column trackingType, which the game doesn't use
  using Texts = std::vector<std::string>;
  static constexpr size_t maxQueue = 256;  // records in each queue

  std::string screenName;
  std::string eventCategory;
  std::string eventAction;
  std::string eventLabel;

  // ---- recipients
  bool ga = false;
  bool pf = false;
  bool pfMandatory = false;  // has a queue of its own, so that other records can't block it
  bool ad = false;
  bool adTrackOnce = false;  // the attribution service only gets the player's first event of this row
  std::string adID;          // the event's name at the attribution service

  // ---- values that are sent with the record
  Texts dimensions;
  Texts metrics;
  // The same as enumeration values, set by Init. The reports' keys are the names above.
  std::vector<Analytics::DimensionIndexes> eDimensions;
  std::vector<Analytics::MetricIndexes> eMetrics;

  // ---- unused columns
  int64_t eventValue = 0;
  bool isTimed = false;
  bool fb = false;

  void Init() override;

  void LogEvent(const EventDetails& details = {}) const;
  void LogScreen(const Texts& name = {}) const;
  // name: of the product; sku: its id in the platform's store; affiliation: that store's name; goldPack: null if no gold was bought
  void LogPurchase(const std::string& name, const std::string& sku, const std::string& transactionID,
      const std::string& affiliation, double price, const std::string& currencyCode, Row<DGoldPack> goldPack) const;

  static bool Enabled();
  static engine::Routine StartTrackingQueue();  // sends one record of each queue every quarter of a second
  static void ApplyConsent();                   // called when the player's age or consent has changed
  static void TrackFacebookAttribution();       // reports the player's sign-in, which has no row

 private:
  engine::Value GetDimensionsAndMetrics() const;
  void TrackAttribution(double revenue = 0, const std::string& currency = "", const std::string& transaction = "") const;
};
