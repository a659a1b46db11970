#pragma once

namespace KovraEngine {

// The dial of the rev-counter start, as the player's car has it. The message raceTachoStart carries it as Shared<ITachoDataProvider>.
class ITachoDataProvider {
 public:
  virtual ~ITachoDataProvider() = default;
  virtual float TachoGreenStart() const = 0;  // shares of the dial, 0 to 1
  virtual float TachoGreenSize() const = 0;
  virtual float TachoRedLeftSize() const = 0;
  virtual float TachoRedRightSize() const = 0;
  virtual float TachoAcceleration() const = 0;  // s in which the needle rises over the whole dial
  virtual float TachoDeceleration() const = 0;  // and falls
};

}  // namespace KovraEngine
