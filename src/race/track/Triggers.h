#pragma once
#include "engine/core/Declaration.h"
#include "engine/core/NotBuilt.h"
#include "engine/core/Scene.h"

// What a trigger of a level can set off.
class Triggerable : public engine::Component {
 public:
  virtual void Trigger() { engine::NotBuilt("Triggerable::Trigger"); }
};

// Sets off its own triggerables when an event of its id comes.
class NodeTriggerer : public engine::Component {
 public:
  std::string m_NodeId;
  const std::string& NodeId() const { return m_NodeId; }
  void Trigger() { engine::NotBuilt("NodeTriggerer::Trigger"); }
  void Declare(engine::Declaration& d) override {
    Component::Declare(d);
    FIELD(m_NodeId);
  }
};
