#include "server/Bundles.h"
#include "engine/core/Assets.h"
#include "engine/net/Ciphers.h"
#include "engine/storage/Tar.h"

namespace server {

std::string BundleArchive(const std::string& name) {
  const std::string folder = "server/bundles/" + name + "/";
  engine::TarFiles files;
  for (const std::string& path : engine::ListAssets(folder, "")) files[path.substr(folder.size())] = engine::ReadAsset(path);
  return files.empty() ? "" : engine::WriteTar(files);
}

engine::Value DescribeBundle(const std::string& name, const std::string& server) {
  return engine::Value::Map{
      {"bundle", name}, {"url", server + "bundles"}, {"hash", engine::ToHex(engine::Md5(BundleArchive(name)))}};
}

}  // namespace server
