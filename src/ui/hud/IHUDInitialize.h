#pragma once

namespace UI {

// A HUD widget that has to begin anew with each race. The HUD module calls it once the widget is switched on.
class IHUDInitialize {
 public:
  virtual void Initialize() = 0;

 protected:
  ~IHUDInitialize() = default;
};

}  // namespace UI
