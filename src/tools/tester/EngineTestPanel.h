#pragma once
#include <string>
#include "tools/tester/EngineTestProfile.h"

namespace KovraEngine {

class EngineTestUI;

// One of the pages of the tester's window, which shows a single page at a time.
class EngineTestPanel {
 public:
  explicit EngineTestPanel(EngineTestUI& ui) : ui(ui) {}
  virtual ~EngineTestPanel() = default;
  virtual void OnShow() {}
  virtual void Draw() = 0;  // called within an ImGui window

 protected:
  EngineTestProfile& Profile() const;  // the window's working copy
  struct HeaderOptions {
    bool backButton = false;  // leads to the setup page
  };
  void DrawHeader(const std::string& title, HeaderOptions options) const;
  EngineTestUI& ui;
};

}  // namespace KovraEngine
