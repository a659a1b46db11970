#pragma once
#include <string>
#include "engine/interface/Fields.h"
#include "engine/interface/RectTransform.h"

namespace engine {

// Limits what is visible of its descendants to its rectangle, or to the shape of a sprite that fills the rectangle.
class Mask : public RectPart {
 public:
  Mask() { rect.parts.mask = this; }
  const std::string& Sprite() const { return sprite; }
  void SetSprite(const std::string& to) {  // "": the whole rectangle is visible
    sprite = to;
    RectTransform::MarkPictureChanged();
  }
  bool ShowsGraphic() const { return showGraphic; }  // false: the graphic of its own object is invisible

  void Declare(Declaration& d) override;
  void AtEnable() override { RectTransform::MarkPictureChanged(); }
  void AtDisable() override { RectTransform::MarkPictureChanged(); }
  void InvalidateRefs() override {
    ClearPart(rect.parts.mask, this);
    RectPart::InvalidateRefs();
  }

 private:
  SpriteName sprite;
  bool showGraphic = true;
};

}  // namespace engine
