#pragma once
#include <map>
#include <string>
#include <utility>
#include <vector>
#include "engine/core/Callback.h"
#include "engine/core/Event.h"
#include "engine/interface/Graphics.h"

// Places an invisible button over each link in the text on the same object, so that touches and keys treat links like any other
// button.
class RichTextLinkSelector : public engine::RectPart {
 public:
  // Returns the label's own selector, created if necessary.
  static engine::Ref<RichTextLinkSelector> SetupLinkSelector(engine::Ref<engine::SceneObject> label);
  void SetLinkPressedAction(engine::Callback<> action, int linkIndex) { OnLinkPressed[linkIndex] = std::move(action); }
  void AfterFrame() override;

 protected:
  virtual void Press(int linkIndex, const std::string& id);

 private:
  struct Line {      // a link that wraps has several lines
    int link;        // index of the link in the text
    std::string id;  // "a" in <link=a>
    engine::Box box;
    bool operator==(const Line&) const = default;
  };
  void AddButton(const Line& line);
  std::map<int, engine::Callback<>> OnLinkPressed;  // functions to call when a link is pressed, by the link's index in the text
  std::vector<Line> coveredLines;
  std::vector<engine::Subscription> clickSubscriptions;
};
