#pragma once
#include <string>
#include "engine/core/Declaration.h"
#include "engine/core/Scene.h"

namespace engine {

// A component for tests, whose operations are called by animations.
class CardBox : public Component {
 public:
  std::string heard;  // the calls: "spit flip2 "
  void Spit() { heard += "spit "; }
  void Flip(int card) { heard += "flip" + std::to_string(card) + " "; }
  void Declare(Declaration& d) override {
    Component::Declare(d);
    CALL(Spit);
    CALL(Flip);
  }
};

}  // namespace engine
