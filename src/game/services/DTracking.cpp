// Recipients of events, see DTracking.h: ga is the web analytics, pf the back end, ad the attribution service.
#include "game/services/DTracking.h"
#include <deque>
#include <set>
#include "engine/core/Log.h"
#include "engine/core/Static.h"
#include "game/data/store/DGoldPack.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/server/ServerSettings.h"
#include "game/services/external/AnalyticsServices.h"
#include "game/services/external/BackEnd.h"
#include "game/services/external/ServiceKeys.h"

using namespace engine;
using Analytics::Utilities;

static Static<std::deque<TrackingRecord>> pendingRecords;
static Static<std::deque<TrackingRecord>> mandatoryRecords;  // records of events with pfMandatory
static Static<bool> areServicesStarted;                      // the web analytics and the attribution service

static bool IsAdult() { return Storage::User().IsAdult(); }

// ---- records

// Finds the enumeration values with these names; NONE for unknown names.
template <class E> static void ReadNames(const DTracking::Texts& names, std::vector<E>& values, const char* kind) {
  static std::set<std::string> reported;  // each unknown name is reported only once, since many rows have the same names
  values.clear();
  for (auto& name : names) {
    const std::optional<E> value = EnumNames<E>::Find(name);
    if (!value && reported.insert(name).second) LogWarning("GA " + std::string(kind) + " ENUM: " + name + " does not exist");
    values.push_back(value.value_or(E::NONE));
  }
}

void DTracking::Init() {
  DData::Init();
  ReadNames(dimensions, eDimensions, "DIMENSION");
  ReadNames(metrics, eMetrics, "METRIC");
}

static std::string Join(std::string text, const DTracking::Texts& parts) {
  for (auto& part : parts) text += (text.empty() ? "" : " - ") + part;
  return text;
}

static std::string ReplaceByUnderscore(std::string text, std::string_view replaced) {
  size_t position = text.find(replaced);
  while (position != text.npos) {
    text.replace(position, replaced.size(), "_");
    position = text.find(replaced, position);
  }
  return text;
}

Value DTracking::GetDimensionsAndMetrics() const {
  Value body = Value::Map{};
  for (size_t i = 0; i < eDimensions.size(); ++i)
    if (eDimensions[i] != Analytics::DimensionIndexes::NONE) body.Set(dimensions[i], Utilities::GetDimensionValue(eDimensions[i]));
  for (size_t i = 0; i < eMetrics.size(); ++i)
    if (eMetrics[i] != Analytics::MetricIndexes::NONE) body.Set(metrics[i], double(Utilities::GetMetricValue(eMetrics[i])));
  return body;
}

// Adds extra values to the event's own values. If a name occurs in both, the event's own value is kept.
static Value Merge(Value::Map ownValues, const Value& extras) {
  for (auto& [name, value] : extras.AsMap())
    if (!ownValues.contains(name)) ownValues[name] = value;
  return ownValues;
}

// Adds the advert that brought the player, and the store from which the game comes.
static Value::Map WithAttribution(Value::Map body) {
  if (const Value details = Attribution::Instance().Details(); !details.IsNone()) body["Attribution"] = details;
  body["Affiliation"] = "Google Play";  // the services know no store of this platform
  return body;
}

// A row's category "Race - Results" with the action "Quick Win" becomes "Race_Results_Quick_Win". If the row has no category, the
// first category of the event's details is used unchanged: "Shop Visit" with the action "Open" becomes "Shop Visit_Open".
static std::string PlayerEventName(const std::string& rowCategory, const DTracking::Texts& categories, const std::string& action) {
  const bool usesDetails = rowCategory.empty() && !categories.empty();
  const std::string category = usesDetails ? categories.front() : ReplaceByUnderscore(ReplaceByUnderscore(rowCategory, " - "), " ");
  return category + "_" + ReplaceByUnderscore(action, " ");
}

void DTracking::LogEvent(const EventDetails& details) const {
  const Value extras = GetDimensionsAndMetrics();
  const Value::Map texts = {
      {"Category", Join(eventCategory, details.category)},
      {"Action", Join(eventAction, details.action)},
      {"Label", Join(eventLabel, details.label)},
  };
  if (ga) pendingRecords.push_back({TrackingRecord::Kind::Event, texts.at("Category").AsText(), Merge(texts, extras)});

  if (pf) {
    const std::string name = PlayerEventName(eventCategory, details.category, texts.at("Action").AsText());
    Value::Map body = WithAttribution(texts);
    body["Value"] = int(details.value);
    auto& records = pfMandatory ? mandatoryRecords : pendingRecords;
    records.push_back({TrackingRecord::Kind::PlayerEvent, name, Merge(body, extras)});
  }

  TrackAttribution();
  Utilities::ClearTransactionCounts();  // the transaction counts belong to this event only
}

void DTracking::LogScreen(const Texts& parts) const {
  const std::string name = Join(screenName, parts);
  const Value extras = GetDimensionsAndMetrics();
  if (ga) pendingRecords.push_back({TrackingRecord::Kind::Screen, name, extras});
  if (pf) {  // the back end can't record screens, so the screen is reported as an event
    const Value::Map body = WithAttribution({{"Screen Name", name}});
    pendingRecords.push_back({TrackingRecord::Kind::PlayerEvent, "Screen_View", Merge(body, extras)});
  }
  Utilities::ClearTransactionCounts();
}

static void CountGoldPurchase(const DGoldPack& goldPack, float price) {
  Utilities::TRANSACTION_GOLD = goldPack.gold;
  Utilities::PURCHASES.Add(1);
  Utilities::PURCHASE_VALUE.Add(price);
  Utilities::PRICE = price;
}

void DTracking::LogPurchase(const std::string& name, const std::string& sku, const std::string& transactionID,
    const std::string& affiliation, double price, const std::string& currencyCode, Row<DGoldPack> goldPack) const {
  Utilities::ClearTransactionCounts();  // the rewards of this purchase may have set them already
  if (goldPack) CountGoldPurchase(*goldPack, float(price));
  const Value extras = GetDimensionsAndMetrics();

  if (ga) {
    const Value::Map transaction = {{"Affiliation", affiliation}, {"Revenue", price}};
    const Value::Map item = {
        {"Name", name},
        {"Code", sku},
        {"Category", eventCategory},
        {"Price", price},
        {"Currency", currencyCode},
        {"Quantity", 1},
    };
    pendingRecords.push_back({TrackingRecord::Kind::Transaction, transactionID, Merge(transaction, extras)});
    pendingRecords.push_back({TrackingRecord::Kind::Item, transactionID, item});
  }

  if (pf) {
    const Value::Map body = {{"Transaction ID", transactionID}, {"CURRENCY_CODE", currencyCode}, {"SKU", sku}};
    const std::string eventName = "IAP_" + ReplaceByUnderscore(name, " ");
    pendingRecords.push_back({TrackingRecord::Kind::PlayerEvent, eventName, Merge(WithAttribution(body), extras)});
  }

  TrackAttribution(price, currencyCode, transactionID);
  Utilities::ClearTransactionCounts();
}

// ---- attribution

// Reports the event to the attribution service. With adTrackOnce, this service only wants the player's first event. If that happens
// before the player consents, it is never reported, since a later event wouldn't be the first.
void DTracking::TrackAttribution(double revenue, const std::string& currency, const std::string& transaction) const {
  if (!ad || (adTrackOnce && Storage::Get(id, false))) return;
  if (areServicesStarted) Attribution::Instance().Track(adID, revenue, currency, transaction);
  Storage::Set(id, true);
}

void DTracking::TrackFacebookAttribution() {
  if (areServicesStarted)
    Attribution::Instance().Track(ServiceKey("attributionFacebookToken"), /*revenue=*/0, /*currency=*/"", /*transaction=*/"");
}

// ---- the queues

bool DTracking::Enabled() { return UserSettingsData::GDPR_HasConsented() && IsAdult(); }

void DTracking::ApplyConsent() {
  const bool mayTrack = Enabled();
  Attribution::Instance().SetOnline(mayTrack);
  const std::string userID = mayTrack ? std::to_string(Storage::User().UserID()) : "";
  WebAnalytics::Instance().Configure({.userID = userID, .isDryRun = !mayTrack, .hasOptedOut = !IsAdult()});
}

static void StartServices() {
  Attribution::Instance().Start(ServiceKey("attributionAppToken"), ServerSettings::CurrentServer().id == "live");
  areServicesStarted = true;
  DTracking::ApplyConsent();
}

static void Trim(std::deque<TrackingRecord>& queue) {
  while (queue.size() > DTracking::maxQueue) queue.pop_front();
}

static void LogFailure(const BackEnd::Error* error) {
  if (error)
    LogError("HTTP:" + std::to_string(error->status) + "\nERROR:" + std::to_string(error->code) + " -- " + error->message + "\n" +
        WriteJson(error->details));
}

// Sends the first record of the queue. If the back end isn't ready for it, all records of the queue wait.
static void SendFirst(std::deque<TrackingRecord>& queue) {
  if (queue.empty()) return;
  const bool isPlayerEvent = queue.front().kind == TrackingRecord::Kind::PlayerEvent;
  if (isPlayerEvent && !BackEnd::Instance().IsSignedIn()) return;
  const TrackingRecord record = std::move(queue.front());
  queue.pop_front();
  if (isPlayerEvent) BackEnd::Instance().WriteEvent(record.name, record.body, Then(LogFailure));
  else WebAnalytics::Instance().Send(record);
}

Routine DTracking::StartTrackingQueue() {
  for (;; co_await Seconds(.25f)) {
    if (Enabled()) {
      if (areServicesStarted) SendFirst(pendingRecords);
      else StartServices();
    }
    Trim(pendingRecords);
    Trim(mandatoryRecords);
    // Mandatory records don't need Enabled(). SendFirst keeps them until the player has signed in to the back end.
    if (Storage::User().UserID() > 0) SendFirst(mandatoryRecords);
  }
}
