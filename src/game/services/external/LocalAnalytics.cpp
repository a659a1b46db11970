#include "core/QuonLog.h"
#include "engine/core/Static.h"
#include "game/services/external/AnalyticsServices.h"
#include "game/services/external/ServiceKeys.h"

using namespace engine;

static void LogUnsent(const std::string& service, const std::string& text) {
  // A simulated failure changes only the wording: "Attribution is unavailable and loses abc"
  // instead of "Attribution: abc".
  const std::string link = SimulatesFailure("analytics") ? " is unavailable and loses " : ": ";
  QuonLog::Log(service + link + text, QuonLog::Importance::EditorOnly);
}

namespace {

// The stand-ins send nothing. They log what the services would get, if QuonLog's priority mode is EditorOnly.

class LocalWebAnalytics : public WebAnalytics {
 public:
  void Configure(const Settings& newSettings) override { settings = newSettings; }
  void Send(const TrackingRecord& record) override {
    // Until Configure is called, isDryRun has its default, true, so nothing is logged.
    if (!settings.isDryRun && !settings.hasOptedOut) LogUnsent("Web analytics", record.name + " " + WriteJson(record.body));
  }

 private:
  Settings settings;
};

class LocalAttribution : public Attribution {
 public:
  void Start(const std::string& /*appToken*/, bool /*isLive*/) override {}
  void SetOnline(bool to) override { isOnline = to; }
  void Track(const std::string& eventToken, double /*revenue*/, const std::string& /*currency*/,
      const std::string& /*transaction*/) override {
    if (isOnline) LogUnsent("Attribution", eventToken);
  }
  Value Details() const override { return {}; }
  // Later events are dropped until SetOnline(true) is called again.
  void ForgetMe() override { isOnline = false; }

 private:
  bool isOnline = false;
};

}  // namespace

static Static<std::shared_ptr<WebAnalytics>> web;
static Static<std::shared_ptr<Attribution>> attribution;

WebAnalytics& WebAnalytics::Instance() {
  if (!web) web = std::make_shared<LocalWebAnalytics>();
  return *web;
}
void WebAnalytics::SetInstance(std::shared_ptr<WebAnalytics> instance) { web = std::move(instance); }
Attribution& Attribution::Instance() {
  if (!attribution) attribution = std::make_shared<LocalAttribution>();
  return *attribution;
}
void Attribution::SetInstance(std::shared_ptr<Attribution> instance) { attribution = std::move(instance); }
