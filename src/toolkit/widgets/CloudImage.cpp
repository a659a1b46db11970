#include "toolkit/widgets/CloudImage.h"
#include "core/extensions/ImageExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "toolkit/assets/WebHelpers.h"

using namespace engine;

REGISTER(CloudImage);

void CloudImage::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(image);
  FIELD(loadingIndicator);
}

void CloudImage::SetHeightToWidth(float newRatio) {
  heightToWidth = newRatio;
  const Ref<LayoutElement> element = object->Get<LayoutElement>();
  if (!element || element->Size().x >= 0) return;  // the template gives it a size of its own in this orientation
  element->SetSize({-1, rect.Width() * heightToWidth});
}
void CloudImage::AtResized() {
  if (heightToWidth > 0) SetHeightToWidth(heightToWidth);
}

void CloudImage::Download(const std::string& address, Callback<> onComplete) {
  Kill(delayTween);
  image->SetTexture(nullptr);
  image->object->SetActive(false);
  loadingIndicator->SetActive(true);
  const double start = Clock::realTime;
  ++downloads;
  WebHelpers::LoadImageFromUrl(address, To(this, [this, onComplete, start, download = downloads](Ref<Texture> picture) {
    if (IsDestroyed() || download != downloads) return;
    if (Clock::realTime - start >= minimumLoadingDuration) return Display(picture, onComplete);
    delayTween = Tween::Delay(minimumLoadingDuration, To(this, [this, picture, onComplete] {
      Display(picture, onComplete);
    }))->SetUnscaled();
  }));
}

void CloudImage::Display(Ref<Texture> picture, Callback<> onComplete) {
  loadingIndicator->SetActive(false);
  if (picture) {
    image->SetTexture(picture);
    Norv::Extensions::ExtensionsImage::EnvelopeParent(image);
  }
  onComplete();
}
