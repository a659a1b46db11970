#include "toolkit/widgets/RichTextHelpers.h"

using namespace engine;

void RichTextHelpers::PlaceImageAtCharacter(Ref<TextLabel> label, Ref<Graphic> image, float yOffset) {
  std::string text = label->Text();
  if (const size_t position = text.find('*'); position != text.npos) {
    label->SetText(text.substr(0, position));            // to count the visible characters before the asterisk
    const int characterIndex = label->CharacterCount();  // without tags, which take no space on the screen
    label->SetText(text);
    LayOutAll(label->rect);
    const Vector2 center = label->CharacterBox(characterIndex).Center() + Vector2(0, yOffset);
    image->rect.SetPosition(label->rect.TransformPoint(Vector3(center, 0)));
  }
  std::ranges::replace(text, '*', ' ');
  label->SetText(text);
}
