#pragma once
#include <string>
#include "engine/interface/Graphics.h"
#include "game/data/DCopy.h"
#include "toolkit/lists/BaseScrollerItem.h"

class KovraButton;
namespace engine {
class Animator;
}

namespace UI::Store {

// The heading of a section, or the line below it. Its data is a Row<DCopy>.
class StoreDividerScrollItem : public BaseScrollerItem {
 public:
  void HideInfoButton();
  void AnimateDividerSheen();  // draws attention to the section
  void OnInfoButtonPressed();
  void Declare(engine::Declaration& d) override;

 protected:
  void InitData() override { text->SetText(Data<Row<DCopy>>()->copy()); }
  void UnloadData() override {
    if (text) text->SetText("");
  }

 private:
  engine::Ref<engine::TextLabel> text;
  engine::Ref<KovraButton> infoButton;
  engine::Ref<engine::Animator> anim;
  std::string defaultHelpshiftId = "50";  // article for other places than the store and the Events tab
};

}  // namespace UI::Store
