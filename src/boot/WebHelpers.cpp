#include "boot/WebHelpers.h"
#include "core/QuonLog.h"
#include "engine/net/HttpRequest.h"

void WebHelpers::LoadImageFromUrl(const std::string& url, const ImageCallback& callback) {
  if (const auto me = Instance()) me->StartRoutine(me->Load(url, callback));
}

engine::Routine WebHelpers::Load(std::string url, ImageCallback callback) {
  engine::Owned<engine::Texture>& image = images[url];
  if (!image) {
    const std::shared_ptr<engine::HttpRequest> request = engine::HttpRequest::Get(url);
    request->Send();
    co_await request;
    const std::string& file = request->Body();
    if (image) co_return callback(image.get());          // another asked at the same time
    if (request->Error().empty() && request->Status() == 200)
      image = engine::Texture::Decode({reinterpret_cast<const uint8_t*>(file.data()), file.size()}, url);
    else
      QuonLog::LogWarning("No picture from " + url + ": " + request->Error() + " " + std::to_string(request->Status()),
                          QuonLog::Importance::Always);
  }
  callback(image.get());
}
