/*
 * Runs the registered passes once a frame in the Draw stage, sorted by their order: first those
 * below Window, then the window is cleared, then the rest.
 */
#include "engine/pictures/Passes.h"

#include <climits>

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/pictures/OnlyOne.h"
#include "engine/pictures/OpenGL.h"
#include "engine/pictures/Painting.h"

namespace engine {

COMPONENT(Passes)

Passes& Passes::get() { return onlyOne<Passes>(); }

void Passes::onCreated() {
  Engine::current().at(Stage::Draw).add(this, [this] { draw(); });
}

void Passes::add(const Referable& owner, std::function<int()> order, std::function<void()> draw) {
  m_Passes.push_back({Handle(&owner), std::move(order), std::move(draw)});
}

void Passes::draw() {
  // Dead owners go first, since the functions of their passes may use them.
  std::erase_if(m_Passes, [](Pass& pass) { return !pass.owner.isAlive(); });
  if (!Painting::isPossible()) return;
  draw(Textures, Window);
  // Listeners are called even if there are no passes, and before the window is cleared.
  windowBegins();
  if (m_Passes.empty()) return;
  glViewport(0, 0, Screen::get().width, Screen::get().height);
  glDisable(GL_SCISSOR_TEST);
  glClearColor(0.03f, 0.04f, 0.07f, 1);
  glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
  draw(Window, INT_MAX);
}

void Passes::draw(int from, int to) {
  std::vector<std::pair<int, size_t>> order;
  // The order is asked for anew each time, so it may change between frames. Equal orders keep the
  // sequence in which they were added, through the index.
  for (size_t i = 0; i < m_Passes.size(); i++)
    if (const int its = m_Passes[i].order(); its >= from && its < to) order.emplace_back(its, i);
  std::sort(order.begin(), order.end());
  for (auto [_, i] : order) m_Passes[i].draw();
}

}  // namespace engine
