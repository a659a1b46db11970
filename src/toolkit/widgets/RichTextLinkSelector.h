#pragma once
#include <map>
#include "engine/core/Callback.h"
#include "engine/core/Event.h"
#include "engine/interface/Graphics.h"

// Lays an unseen button over each link in the text beside it, so that fingers and keys find it as they find any other.
class RichTextLinkSelector : public engine::RectPart {
 public:
  static engine::Ref<RichTextLinkSelector> SetupLinkSelector(engine::Ref<engine::SceneObject> label);  // its own, made if need be
  void SetLinkPressedAction(engine::Callback<> action, int linkIndex) { OnLinkPressed[linkIndex] = std::move(action); }
  void AfterFrame() override;

 protected:
  virtual void Press(int linkIndex, const std::string& id);

 private:
  struct Line {  // a link that wraps has several
    int link;
    engine::Box box;
    bool operator==(const Line&) const = default;
  };
  void Cover(const Line& line, const std::string& id);
  std::map<int, engine::Callback<>> OnLinkPressed;  // by its place in the text
  std::vector<Line> covered;
  std::vector<engine::Subscription> presses;
};
