#include "engine/interface/Painting.h"
#include <epoxy/gl.h>
#include <algorithm>
#include <unordered_map>
#include "engine/render/Shader.h"

namespace engine {

// Returns the bounding box of the area that the mask lets through, in painted pixels.
static Box MaskBounds(const SoftMask& mask) {
  Box bounds{Vector2(INFINITY), Vector2(-INFINITY)};
  for (const float x : {mask.area.min.x, mask.area.max.x})
    for (const float y : {mask.area.min.y, mask.area.max.y}) {
      const Vector2 corner = mask.toTexture.InverseOf({x, y});
      bounds = bounds.Union({corner, corner});
    }
  return bounds;
}

void Painting::Begin() {
  elements.resize(elementCount);  // removes old elements that weren't added after the previous Begin
  elementCount = vertexCount = indexCount = 0;
  batches.clear();
}

void Painting::Add(const ElementMesh& element, const DrawState& drawState) {
  if (element.indices.empty()) return;
  const bool isMasked = drawState.softMask.IsActive();
  const Box visibleBounds = isMasked ? element.bounds.Intersection(MaskBounds(drawState.softMask)) : element.bounds;
  const bool isVisible = visibleBounds.min.x < visibleBounds.max.x && visibleBounds.min.y < visibleBounds.max.y;
  if (!isVisible) {
    // A batch without triangles keeps the texture on the graphics card until the element becomes visible, since DrawStateHash asks
    // for the texture's PictureId.
    if (drawState.texture) batches.push_back({drawState, indexCount, indexCount});
    return;
  }

  // An element that needs the expensive shader gets a batch of its own, since its neighbours would have to use it, too.
  const bool canUsePlainShader = element.canUsePlainShader && !isMasked;
  const bool continuesBatch =
      !batches.empty() && batches.back().drawState == drawState && batches.back().canUsePlainShader == canUsePlainShader;
  if (!continuesBatch) batches.push_back({drawState, indexCount, indexCount, canUsePlainShader});

  if (elementCount == elements.size()) elements.push_back({});
  StoredElement& stored = elements[elementCount];
  const bool isCopied = stored.version == element.version && stored.firstVertex == vertexCount && stored.firstIndex == indexCount;
  if (!isCopied) CopyTriangles(element);
  stored = {.version = element.version, .firstVertex = vertexCount, .firstIndex = indexCount, .visibleBounds = visibleBounds};

  ++elementCount;
  vertexCount += element.vertices.size();
  indexCount += element.indices.size();
  batches.back().end = indexCount;
}

// Copies an element's triangles to the end of those that were added, and marks what has changed there.
void Painting::CopyTriangles(const ElementMesh& element) {
  const size_t vertexEnd = vertexCount + element.vertices.size();
  if (vertices.items.size() < vertexEnd) vertices.items.resize(vertexEnd);
  std::ranges::copy(element.vertices, vertices.items.begin() + ptrdiff_t(vertexCount));
  vertices.MarkChanged(vertexCount, vertexEnd);

  const size_t indexEnd = indexCount + element.indices.size();
  if (indices.items.size() < indexEnd) indices.items.resize(indexEnd);
  for (size_t i = 0; i < element.indices.size(); ++i) {
    const size_t position = indexCount + i;
    const uint32_t vertex = uint32_t(vertexCount) + element.indices[i];
    if (indices.items[position] == vertex) continue;
    indices.items[position] = vertex;
    indices.MarkChanged(position, position + 1);
  }
}

// ---- changed areas

static uint64_t CombinedHash(uint64_t a, uint64_t b) {
  a = (a ^ b) * 0x9E3779B97F4A7C15;
  return a ^ (a >> 32);
}

// Returns a hash of everything in a DrawState that affects the picture. Different states could have the same hash, but with 64 bits
// that never happens in practice.
static uint64_t DrawStateHash(const DrawState& drawState) {
  // A SoftMask consists of floats only, so it has no padding between them.
  uint64_t hash = std::hash<std::string_view>()({reinterpret_cast<const char*>(&drawState.softMask), sizeof(SoftMask)});
  hash = CombinedHash(hash, drawState.texture ? drawState.texture->PictureId() : 0);
  const Material* material = drawState.material.Get();
  if (!material) return hash;
  hash = CombinedHash(hash, std::hash<Ref<Material>>()(drawState.material));
  hash = CombinedHash(hash, std::hash<Ref<Shader>>()(material->GetShader()));
  for (const std::string& keyword : material->Keywords()) hash = CombinedHash(hash, std::hash<std::string>()(keyword));
  hash = CombinedHash(CombinedHash(hash, material->Version()), ShaderGlobals().Version());
  for (const ShaderValues::Value& value : material->All())  // a texture's picture can change without the material's version
    hash = CombinedHash(hash, value.texture ? value.texture->PictureId() : 0);
  return hash;
}

std::vector<Painting::Appearance> Painting::Appearances() const {
  std::vector<Appearance> appearances;
  appearances.reserve(elementCount);
  size_t next = 0;  // elements have the same order as batches
  for (const Batch& batch : batches) {
    const uint64_t stateHash = DrawStateHash(batch.drawState);
    for (; next < elementCount && elements[next].firstIndex < batch.end; ++next)
      appearances.push_back({CombinedHash(stateHash, elements[next].version), elements[next].visibleBounds});
  }
  return appearances;
}

// Compares the elements with those last shown, in one pass through both lists. Elements that are in both, in the same order, look
// the same. All others were added, removed, or moved to another place in the order. Example: with A B C before and B D A now, only
// the area of B is unchanged.
std::vector<Box> Painting::ChangedAreas() const {
  std::unordered_map<uint64_t, size_t> oldIndices;
  for (size_t i = 0; i < shownAppearances.size(); ++i) oldIndices[shownAppearances[i].hash] = i;

  std::vector<Box> areas;
  size_t nextOld = 0;
  const auto addOldUntil = [&](size_t end) {
    for (; nextOld < end; ++nextOld) areas.push_back(shownAppearances[nextOld].bounds);
  };
  for (const Appearance& current : Appearances()) {
    const auto old = oldIndices.find(current.hash);
    const bool isUnchanged = old != oldIndices.end() && old->second >= nextOld;
    if (isUnchanged) {
      addOldUntil(old->second);
      ++nextOld;
    } else areas.push_back(current.bounds);
  }
  addOldUntil(shownAppearances.size());
  return areas;
}

// ---- on the graphics card

template <class T> void Painting::UploadedList<T>::MarkChanged(size_t begin, size_t end) {
  changedBegin = std::min(changedBegin, begin);
  changedEnd = std::max(changedEnd, end);
}

template <class T> void Painting::UploadedList<T>::Upload(unsigned target) {
  if (!buffer) {
    buffer = GlObject(GlObject::Buffer);
    room = 0;
  }
  glBindBuffer(target, buffer);
  if (room < items.size()) {
    glBufferData(target, GLsizeiptr(items.size() * sizeof(T)), items.data(), GL_DYNAMIC_DRAW);
    room = items.size();
  } else if (changedBegin < changedEnd) {
    const size_t count = changedEnd - changedBegin;
    glBufferSubData(target, GLintptr(changedBegin * sizeof(T)), GLsizeiptr(count * sizeof(T)), items.data() + changedBegin);
  }
  changedBegin = SIZE_MAX;
  changedEnd = 0;
}

// location: that of the attribute in interface.vert
static void SetVertexAttribute(unsigned location, int count, unsigned type, size_t offset) {
  const bool isNormalized = type == GL_UNSIGNED_BYTE;  // colors: 255 becomes 1
  glEnableVertexAttribArray(location);
  glVertexAttribPointer(location, count, type, isNormalized, sizeof(ElementVertex), reinterpret_cast<void*>(offset));
}

void Painting::Upload() {
  const bool isNew = !vertexArray;
  if (isNew) vertexArray = GlObject(GlObject::VertexArray);
  glBindVertexArray(vertexArray);
  vertices.Upload(GL_ARRAY_BUFFER);
  indices.Upload(GL_ELEMENT_ARRAY_BUFFER);
  if (!isNew) return;

  SetVertexAttribute(0, 2, GL_FLOAT, offsetof(ElementVertex, position));
  SetVertexAttribute(1, 2, GL_FLOAT, offsetof(ElementVertex, uv));
  SetVertexAttribute(2, 4, GL_UNSIGNED_BYTE, offsetof(ElementVertex, color));
  SetVertexAttribute(3, 4, GL_FLOAT, offsetof(ElementVertex, clip));
  SetVertexAttribute(4, 2, GL_FLOAT, offsetof(ElementVertex, relativePosition));
  SetVertexAttribute(5, 1, GL_FLOAT, offsetof(ElementVertex, needsSmoothing));
}

}  // namespace engine
