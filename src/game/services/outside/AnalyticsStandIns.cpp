#include "core/QuonLog.h"
#include "engine/core/Static.h"
#include "game/services/outside/AnalyticsServices.h"
#include "game/services/outside/ServiceKeys.h"

using namespace engine;

static void Tell(const std::string& service, const std::string& what) {
  QuonLog::Log(
      service + (ServiceFails("analytics") ? " is out of reach, and loses " : ": ") + what, QuonLog::Importance::EditorOnly);
}

namespace {

class SilentWebAnalytics : public WebAnalytics {
 public:
  void Configure(const Settings& to) override { settings = to; }
  void Send(const TrackingRecord& record) override {
    if (!settings.isDryRun && !settings.hasOptedOut) Tell("Web analytics", record.name + " " + WriteJson(record.body));
  }

 private:
  Settings settings;
};

class SilentAttribution : public Attribution {
 public:
  void Start(const std::string&, bool) override {}
  void SetOnline(bool to) override { isOnline = to; }
  void Track(const std::string& eventToken, double, const std::string&, const std::string&) override {
    if (isOnline) Tell("Attribution", eventToken);
  }
  Value Details() const override { return {}; }
  void ForgetMe() override { isOnline = false; }

 private:
  // False at first, so events tracked before SetOnline(true) are dropped, not kept for later.
  // ForgetMe returns to this state.
  bool isOnline = false;
};

}  // namespace

static Static<std::shared_ptr<WebAnalytics>> web;
static Static<std::shared_ptr<Attribution>> attribution;

WebAnalytics& WebAnalytics::Instance() { return web ? *web : *(web = std::make_shared<SilentWebAnalytics>()); }
void WebAnalytics::Use(std::shared_ptr<WebAnalytics> other) { web = std::move(other); }
Attribution& Attribution::Instance() { return attribution ? *attribution : *(attribution = std::make_shared<SilentAttribution>()); }
void Attribution::Use(std::shared_ptr<Attribution> other) { attribution = std::move(other); }
