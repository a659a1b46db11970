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

// The heading of a section of the store, or the closing line below its items. The data is the text, a Row<DCopy>.
class StoreDividerScrollItem : public BaseScrollerItem {
 public:
  void HideInfoButton();
  void AnimateDividerSheen();  // draws attention to the section
  void OnInfoButtonPressed();  // opens a help article in the browser
  void Declare(engine::Declaration& d) override;

 protected:
  void InitData() override { text->SetText(Data<Row<DCopy>>()->copy()); }
  void UnloadData() override {
    if (text) text->SetText("");  // the label may already be destroyed when the screen closes
  }

 private:
  engine::Ref<engine::TextLabel> text;
  engine::Ref<KovraButton> infoButton;
  engine::Ref<engine::Animator> anim;
  std::string defaultHelpshiftId = "50";  // number of the article that opens outside of the store and the Events tab
};

}  // namespace UI::Store
