#pragma once
#include "engine/core/EnumNames.h"
#include "tools/tester/EngineTestProfile.h"

namespace KovraEngine {

class EngineTestUI;

// A page of the tester's window, of which one is visible.
class EngineTestPanel {
 public:
  explicit EngineTestPanel(EngineTestUI& ui) : ui(ui) {}
  virtual ~EngineTestPanel() = default;
  virtual void OnShow() {}
  virtual void Draw() = 0;  // calls of ImGui

 protected:
  EngineTestProfile& Profile() const;  // the working copy
  void DrawHeader(const std::string& title, bool backButton) const;
  EngineTestUI& ui;
};

}  // namespace KovraEngine
