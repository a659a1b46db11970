/*
 * Loads a picture into a frame and shows a ring until it is there. Download resets the view and
 * numbers the request; the answer goes through AtLoaded, which may delay it, to Display, which
 * hides the ring and calls onComplete.
 */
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
  if (!element || element->Size().x >= 0) return;  // no list determines its size, or the template does
  element->SetSize({-1, rect.Width() * heightToWidth});
}
void CloudImage::AtResized() {
  if (heightToWidth > 0) SetHeightToWidth(heightToWidth);
}

void CloudImage::Download(const std::string& address, Callback<> onComplete) {
  // A delayed Display has already passed the check of its number, so only this keeps it from
  // showing the old picture during the new download.
  Kill(delayTween);
  image->SetTexture(nullptr);
  image->object->SetActive(false);
  loadingIndicator->SetActive(true);
  ++downloads;
  auto finish = [this, onComplete, start = Clock::realTime, download = downloads](Ref<Texture> picture) {
    // An outdated answer is dropped without calling its onComplete.
    const bool isLatest = download == downloads;
    if (!IsDestroyed() && isLatest) AtLoaded(picture, start, onComplete);
  };
  WebHelpers::LoadImageFromUrl(address, To(this, finish));
}

void CloudImage::AtLoaded(Ref<Texture> picture, double start, Callback<> onComplete) {
  // An answer after 0.1 s is displayed at 0.4 s, one after 0.5 s at once.
  const bool wasRingVisible = Clock::realTime - start >= minimumLoadingDuration;
  if (wasRingVisible) return Display(picture, onComplete);
  auto display = [this, picture, onComplete] { Display(picture, onComplete); };
  delayTween = Tween::Delay(minimumLoadingDuration, To(this, display))->SetUnscaled();  // the whole time, counted from the answer
}

void CloudImage::Display(Ref<Texture> picture, Callback<> onComplete) {
  loadingIndicator->SetActive(false);
  if (picture) {
    image->SetTexture(picture);
    Norv::Extensions::ExtensionsImage::EnvelopeParent(image);  // also makes the image visible
  }
  onComplete();
}
