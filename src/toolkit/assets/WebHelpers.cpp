/*
 * Downloads files over HTTP and keeps the pictures decoded from them in memory, by address. A
 * picture request first searches that cache, and otherwise goes through DownloadData to the
 * Download coroutine, whose result is decoded, stored and handed to the callback. Failure travels
 * as an empty string for a file and as null for a picture.
 */
#include "toolkit/assets/WebHelpers.h"
#include "core/QuonLog.h"
#include "engine/net/HttpRequest.h"

using engine::Ref, engine::Texture;

// ---- pictures

void WebHelpers::LoadImageFromUrl(const std::string& url, const ImageCallback& callback) {
  const Ref<WebHelpers> instance = Instance();
  if (!instance) return;
  if (const Ref<Texture> image = instance->FindImage(url)) return callback(image);
  DownloadData(url, To(instance.Get(), [instance, url, callback](const std::string& file) {
    if (!instance) return;                                            // the game is being closed
    if (!instance->FindImage(url)) instance->DecodeImage(url, file);  // unless a parallel request was faster
    // Null if the download or the decoding failed; nothing is stored then, so the next request
    // downloads again.
    callback(instance->FindImage(url));
  }));
}

Ref<Texture> WebHelpers::FindImage(const std::string& url) const {
  const auto found = images.find(url);
  return found == images.end() ? nullptr : found->second.get();
}

void WebHelpers::DecodeImage(const std::string& url, const std::string& file) {
  if (file.empty()) return;
  engine::Owned<Texture> image = Texture::Decode({reinterpret_cast<const uint8_t*>(file.data()), file.size()}, url);
  if (image) images.emplace(url, std::move(image));
}

void WebHelpers::ForgetImage(const std::string& url) {
  if (const Ref<WebHelpers> instance = InstanceOrDefault()) instance->images.erase(url);
}

// ---- files

void WebHelpers::DownloadData(const std::string& url, const DataCallback& callback) {
  if (url.empty()) return callback("");
  if (const Ref<WebHelpers> instance = Instance()) instance->StartRoutine(Download(url, callback));
}

// The parameters are taken by value because the coroutine goes on after its caller's strings may
// be gone.
engine::Routine WebHelpers::Download(std::string url, DataCallback callback) {
  const auto request = engine::HttpRequest::Get(url);
  request->Send();
  co_await request;
  const bool isSuccess = request->Error().empty() && request->Status() == 200;
  if (isSuccess) {
    callback(request->Body());
  } else {
    QuonLog::LogWarning("Download failed: " + url + ": " + request->Error() + " " + std::to_string(request->Status()));
    callback("");
  }
}
