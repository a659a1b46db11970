#pragma once

namespace UI {

// A HUD widget that has to be reset for each race. The HUD module calls Initialize after activating the widget.
class IHUDInitialize {
 public:
  virtual void Initialize() = 0;

 protected:
  ~IHUDInitialize() = default;
};

}  // namespace UI
