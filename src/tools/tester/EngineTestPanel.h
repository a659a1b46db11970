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
  virtual void Draw() = 0;  // called in each frame while the page is shown, within an ImGui window

 protected:
  EngineTestProfile& Profile() const;  // the window's working copy
  void DrawBackButton() const;         // leads to the setup page; the header follows on the same line
  void DrawHeader(const std::string& title) const;

  EngineTestUI& ui;  // the window
};

}  // namespace KovraEngine
