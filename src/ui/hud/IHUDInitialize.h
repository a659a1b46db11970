#pragma once

namespace UI {

// A HUD widget that has to be prepared for a race: the HUD module activates it, and then calls Initialize.
class IHUDInitialize {
 public:
  virtual void Initialize() = 0;

 protected:
  ~IHUDInitialize() = default;
};

}  // namespace UI
