#pragma once
#include <string>
#include "engine/interface/Fields.h"
#include "engine/interface/RectTransform.h"

namespace engine {

// Clips its descendants to its rectangle, or to the shape of a sprite that fills it.
class Mask : public RectPart {
 public:
  Mask() { rect.parts.mask = this; }
  const std::string& Sprite() const { return sprite; }
  void SetSprite(const std::string& to) {  // masks by the sprite's alpha; "": clips to the axis-aligned rectangle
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
