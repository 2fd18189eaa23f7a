#include "engine/ui/canvas_renderer.h"

#include <GLES3/gl3.h>

#include <vector>

#include "engine/gl/program.h"

namespace zrv {

namespace {

constexpr const char* VERTEX = R"(
uniform vec2 screen;
uniform vec2 upwards;  // 1, 1 for the window; a picture's first row is its top: 1, -1
layout(location = 0) in vec2 place;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
out vec2 at;
out vec4 tint;
void main() {
  at = uv;
  tint = color;
  gl_Position = vec4((place / screen * vec2(2.0, -2.0) + vec2(-1.0, 1.0)) * upwards, 0.0, 1.0);
}
)";
// Letters are a mask of one channel, pictures bring their own colours. Those that repeat elsewhere must not
// show their other side at the edge.
constexpr const char* FRAGMENT = R"(
precision mediump float;
uniform sampler2D image;
uniform highp vec2 texel;
uniform float letters;
in highp vec2 at;
in vec4 tint;
out vec4 result;
void main() {
  highp vec2 half_texel = 0.5 / vec2(textureSize(image, 0));
  vec4 found = texture(image, clamp(at * texel, half_texel, 1.0 - half_texel));
  result = tint * mix(found, vec4(1.0, 1.0, 1.0, found.r), letters);
}
)";

struct Batch {
  TexturePtr texture;
  Rect clip;
  int first = 0;
  int count = 0;
};

std::uint32_t faded(std::uint32_t color, float opacity) {
  const auto alpha = static_cast<std::uint32_t>(static_cast<float>(color >> 24) * opacity + 0.5f);
  return (color & 0xffffffu) | alpha << 24;
}

}  // namespace

struct CanvasRenderer::State {
  explicit State(GlTextures& shared)
      : textures(shared),
        program("canvas", VERTEX, FRAGMENT),
        buffer(GlBuffer::make()),
        index_buffer(GlBuffer::make()),
        layout(GlVertexArray::make()) {
    glBindVertexArray(layout.id());
    glBindBuffer(GL_ARRAY_BUFFER, buffer.id());
    const auto part = [](GLuint slot, GLint parts, GLenum type, GLboolean normal, std::size_t offset) {
      glEnableVertexAttribArray(slot);
      glVertexAttribPointer(slot, parts, type, normal, sizeof(CanvasVertex),
                            reinterpret_cast<const void*>(offset));
    };
    part(0, 2, GL_FLOAT, GL_FALSE, offsetof(CanvasVertex, position));
    part(1, 2, GL_FLOAT, GL_FALSE, offsetof(CanvasVertex, uv));
    part(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(CanvasVertex, color));
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, index_buffer.id());
    glBindVertexArray(0);
  }

  void draw(const Batch& batch, bool into_picture) {
    // The clip grows to whole pixels, so that no edge is cut off.
    const Vec2i from(glm::floor(batch.clip.at * scale));
    const Vec2i to(glm::ceil((batch.clip.at + batch.clip.size) * scale));
    glScissor(from.x, into_picture ? from.y : size.y - to.y, to.x - from.x, to.y - from.y);
    const bool letters = !batch.texture;
    textures.bind(0, letters ? atlas : batch.texture);
    program.set("letters", letters ? 1.0f : 0.0f);
    program.set("texel", letters ? 1.0f / Vec2f(atlas->width(), atlas->height()) : Vec2f(1.0f));
    glDrawElements(
        GL_TRIANGLES, batch.count, GL_UNSIGNED_INT,
        reinterpret_cast<const void*>(static_cast<std::size_t>(batch.first) * sizeof(std::uint32_t)));
  }

  GlTextures& textures;
  GlProgram program;
  GlBuffer buffer;
  GlBuffer index_buffer;
  GlVertexArray layout;
  Vec2i size{0};
  float scale = 1.0f;
  TexturePtr atlas;
  std::vector<CanvasVertex> vertices;
  std::vector<std::uint32_t> indices;
  std::vector<Batch> batches;
};

CanvasRenderer::CanvasRenderer(GlTextures& textures) : state_(std::make_unique<State>(textures)) {}
CanvasRenderer::~CanvasRenderer() = default;

void CanvasRenderer::begin(Vec2i pixels, float scale, const TexturePtr& atlas) {
  state_->size = pixels;
  state_->scale = scale;
  state_->atlas = atlas;
  state_->vertices.clear();
  state_->indices.clear();
  state_->batches.clear();
}

void CanvasRenderer::add(const Drawing& drawing, const Place& place) {
  const Rect screen{{0.0f, 0.0f}, Vec2f(state_->size) / state_->scale};
  const Rect clip = place.clip.meet(screen);
  if (clip.empty() || place.opacity <= 0.0f) return;
  const auto before = static_cast<std::uint32_t>(state_->vertices.size());
  for (CanvasVertex vertex : drawing.vertices) {
    vertex.position = place.at + vertex.position * place.size;
    vertex.color = faded(vertex.color, place.opacity);
    state_->vertices.push_back(vertex);
  }
  for (const CanvasRun& run : drawing.runs) {
    const auto first = static_cast<int>(state_->indices.size());
    for (std::uint32_t i = run.first; i < run.first + run.count; ++i)
      state_->indices.push_back(before + drawing.indices[i]);
    const int count = static_cast<int>(run.count);
    if (!state_->batches.empty()) {
      Batch& last = state_->batches.back();
      if (last.texture == run.texture && last.clip == clip) {
        last.count += count;
        continue;
      }
    }
    state_->batches.push_back({run.texture, clip, first, count});
  }
}

int CanvasRenderer::end(const TexturePtr& picture) {
  State& state = *state_;
  GlFramebuffer into;
  if (picture) {
    const unsigned texture = state.textures.target(picture);
    into = GlFramebuffer::make();
    glBindFramebuffer(GL_FRAMEBUFFER, into.id());
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    glClearColor(0.0f, 0.0f, 0.0f, 0.0f);
    glClear(GL_COLOR_BUFFER_BIT);
  }
  if (state.batches.empty()) return 0;
  glBindFramebuffer(GL_FRAMEBUFFER, into.id());
  glViewport(0, 0, state.size.x, state.size.y);
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  glEnable(GL_SCISSOR_TEST);
  glEnable(GL_BLEND);
  glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  glBindVertexArray(state.layout.id());
  glBindBuffer(GL_ARRAY_BUFFER, state.buffer.id());
  glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(state.vertices.size() * sizeof(CanvasVertex)),
               state.vertices.data(), GL_STREAM_DRAW);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(state.indices.size() * sizeof(std::uint32_t)),
               state.indices.data(), GL_STREAM_DRAW);
  state.program.use();
  state.program.set("image", 0);
  state.program.set("screen", Vec2f(state.size) / state.scale);
  state.program.set("upwards", Vec2f(1.0f, picture ? -1.0f : 1.0f));
  for (const Batch& batch : state.batches) state.draw(batch, picture != nullptr);
  glBindVertexArray(0);
  glDisable(GL_SCISSOR_TEST);
  glDisable(GL_BLEND);
  return static_cast<int>(state.batches.size());
}

}  // namespace zrv
