#pragma once
#include <string>
#include "engine/core/Declaration.h"
#include "engine/core/Scene.h"

namespace engine {

// A box that ejects and flips cards. Tests let animations call its operations.
class CardBox : public Component {
 public:
  std::string calls;  // the operations that were called, such as "spit flip2 "
  void Spit() { calls += "spit "; }
  void Flip(int card) { calls += "flip" + std::to_string(card) + " "; }
  void Declare(Declaration& d) override {
    Component::Declare(d);
    CALL(Spit);
    CALL(Flip);
  }
};

}  // namespace engine
