#pragma once
#include <memory>
#include <string>
#include "engine/core/Callback.h"
#include "engine/core/Value.h"

// Services to which the game reports about its players. This platform reaches none of them: their stand-ins accept everything as
// the services would, and send nothing. They only write it to the log if QuonLog's priority mode is EditorOnly.

// A record of something that happened: an opened screen, an event, a purchase or an item of it.
struct TrackingRecord {
  enum class Kind { Screen, Event, Transaction, Item, PlayerEvent };  // PlayerEvent: for the player's own record at the back end
  Kind kind;
  std::string name;
  engine::Value body;  // details, dimensions and metrics, such as {"Category": "Race", "CAR_NAME": "civic", "LEVEL": 5}
};

// Counts visits and events.
class WebAnalytics {
 public:
  struct Settings {
    std::string userID;        // "": anonymous
    bool isDryRun = true;      // set without the player's consent: the service accepts records, but discards them
    bool hasOptedOut = false;  // set for minors
  };
  virtual ~WebAnalytics() = default;
  virtual void Configure(const Settings& settings) = 0;
  virtual void Send(const TrackingRecord& record) = 0;
  static WebAnalytics& Instance();
  static void SetInstance(std::shared_ptr<WebAnalytics> instance);  // replaces the instance until the game restarts
};

// Tells which advert brought a player.
class Attribution {
 public:
  virtual ~Attribution() = default;
  virtual void Start(const std::string& appToken, bool isLive) = 0;  // isLive: false if the events are tests
  virtual void SetOnline(bool isOnline) = 0;                         // while it is offline, it drops all events
  virtual void Track(
      const std::string& eventToken, double revenue, const std::string& currency, const std::string& transaction) = 0;
  virtual engine::Value Details() const = 0;  // none if no advert brought the player
  virtual void ForgetMe() = 0;                // asks the service to delete what it knows about the player
  static Attribution& Instance();
  static void SetInstance(std::shared_ptr<Attribution> instance);  // replaces the instance until the game restarts
};
