#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "engine/interface/Graphics.h"

// Rotates the ring of a loading indicator. Only templates use this component.
class SpinningRings : public engine::Component {
 public:
  engine::Ref<engine::Graphic> spinningGradient;  // the part that turns

  void Declare(engine::Declaration& d) override {
    Component::Declare(d);
    FIELD(spinningGradient);
  }

  void EachFrame() override {
    constexpr float speed = -300;  // degrees/s; clockwise
    if (spinningGradient) spinningGradient->object->Transform()->Rotate({0, 0, Timers::UIDT() * speed});
  }
};

REGISTER(SpinningRings);
