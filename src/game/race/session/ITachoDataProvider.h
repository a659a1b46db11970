#pragma once

namespace KovraEngine {

// The rev-counter dial of the start, for the player's car. The message raceTachoStart passes it as Shared<ITachoDataProvider>.
class ITachoDataProvider {
 public:
  virtual ~ITachoDataProvider() = default;
  virtual float TachoGreenStart() const = 0;  // these four: shares of the dial, 0 to 1
  virtual float TachoGreenSize() const = 0;
  virtual float TachoRedLeftSize() const = 0;
  virtual float TachoRedRightSize() const = 0;
  virtual float TachoAcceleration() const = 0;  // s that the needle takes to rise over the whole dial
  virtual float TachoDeceleration() const = 0;  // s that it takes to fall
};

}  // namespace KovraEngine
