#pragma once
#include <memory>
#include <string>
#include "engine/core/Callback.h"

// Delivers the developers' messages to the device, by topic. It identifies the device by a secret token. This platform has no such
// service: the stand-in creates a token for this run, and never delivers a message.
class PushService {
 public:
  static constexpr const char* commonTopic = "Default";  // all players who allow push messages subscribe to it

  virtual ~PushService() = default;
  // Calls onTokenChanged when the service is ready, and after each change of the token. Later calls do nothing.
  virtual void Start(engine::Callback<> onTokenChanged) = 0;
  virtual bool IsReady() const = 0;
  virtual std::string Token() const = 0;                          // "": none yet
  virtual void Subscribe(const std::string& topic, bool on) = 0;  // on: false ends the subscription

  static PushService& Instance();
  static void SetInstance(std::shared_ptr<PushService> instance);  // replaces the instance until the game restarts
};
