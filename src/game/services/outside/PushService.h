#pragma once
#include <memory>
#include <string>
#include "engine/core/Callback.h"

// Brings messages of the game's makers to the device, by topic. It knows the device by a token, which nobody else should see.
// This platform has no such service: its stand-in gives the device a token for this run, and no message ever comes.
class PushService {
 public:
  virtual ~PushService() = default;
  virtual void Start(engine::Callback<> gotToken) = 0;  // once it is ready, and after each change of the token; again: nothing
  virtual bool IsReady() const = 0;
  virtual std::string Token() const = 0;  // "": none yet
  virtual void Subscribe(const std::string& topic, bool on) = 0;

  static PushService& Instance();
  static void Use(std::shared_ptr<PushService> other);  // until the game begins anew
};
