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

void CloudImage::SetShape(float heightByWidth) {
  shape = heightByWidth;
  const Ref<LayoutElement> element = object->Get<LayoutElement>();
  if (!element || element->Size().x >= 0) return;  // the template gives it a size of its own in this orientation
  element->SetSize({-1, rect.Width() * shape});
}
void CloudImage::AtResized() {
  if (shape > 0) SetShape(shape);
}

void CloudImage::Download(const std::string& address, Callback<> done) {
  Kill(delayTween);
  image->SetTexture(nullptr);
  image->object->SetActive(false);
  loadingIndicator->SetActive(true);
  const double start = Clock::realTime;
  WebHelpers::LoadImageFromUrl(address, To(this, [this, done, start, download = ++downloads](Ref<Texture> picture) {
    if (IsGone() || download != downloads) return;
    if (Clock::realTime - start >= minimumLoadingDuration) return Display(picture, done);
    delayTween = Tween::Delay(minimumLoadingDuration, To(this, [this, picture, done] { Display(picture, done); }))->SetUnscaled();
  }));
}

void CloudImage::Display(Ref<Texture> picture, Callback<> done) {
  loadingIndicator->SetActive(false);
  if (picture) {
    image->SetTexture(picture);
    Norv::Extensions::ExtensionsImage::EnvelopeParent(image);
  }
  done();
}
