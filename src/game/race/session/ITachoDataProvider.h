#pragma once

namespace KovraEngine {

// The rev-counter dial of the start, for the player's car. A needle in the green part gives the best start, with the strongest
// boost; one in the red parts on both sides of it still gives a good start. Elsewhere, the car starts without boost. The message
// raceTachoStart passes the dial as Shared<ITachoDataProvider>.
class ITachoDataProvider {
 public:
  virtual ~ITachoDataProvider() = default;

  // ---- shares of the dial, 0 to 1
  virtual float TachoGreenStart() const = 0;
  virtual float TachoGreenSize() const = 0;
  virtual float TachoRedLeftSize() const = 0;
  virtual float TachoRedRightSize() const = 0;

  // ---- s that the needle takes over the whole dial
  virtual float TachoAcceleration() const = 0;  // rising
  virtual float TachoDeceleration() const = 0;  // falling
};

}  // namespace KovraEngine
