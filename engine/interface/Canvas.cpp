/*
 * Turns a tree of objects into a list of graphics sorted from back to front, keeps their drawings
 * up to date and finds the one under a pixel. An outermost canvas registers itself when created,
 * either with a drawing pass or in the list for cameras. refresh() collects the tree again only
 * when a change counter has moved, then hands opacity, dullness and clipping down m_Shades, lets
 * the graphics redraw themselves and rebuilds m_Painting. show() draws what the last refresh()
 * left there. Touches read the same entries and shades, but from front to back.
 */
#include "engine/interface/Canvas.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/interface/Group.h"
#include "engine/interface/Pointer.h"
#include "engine/pictures/Passes.h"
#include "engine/pictures/Typeface.h"

namespace engine {

COMPONENT(Canvas)

namespace {
std::vector<Ref<Canvas>> s_Outermost, s_InWorld;

// What a canvas needs to know of a component, looked up once for each class: casting is slow.
enum Role : uint8_t { Drawn = 1, Veiling = 2, Masking = 4, OtherCanvas = 8 };
uint8_t rolesOf(Component& component) {
  static std::unordered_map<const ComponentClass*, uint8_t> known;
  auto [role, isNew] = known.emplace(&component.componentClass(), uint8_t(0));
  // The first object met of a class answers for all of them. A 0 is remembered too, so components
  // without a role cost no further casts.
  if (isNew) {
    if (dynamic_cast<Graphic*>(&component)) role->second |= Drawn;
    if (dynamic_cast<Veil*>(&component)) role->second |= Veiling;
    if (dynamic_cast<Mask*>(&component)) role->second |= Masking;
    if (dynamic_cast<Canvas*>(&component)) role->second |= OtherCanvas;
  }
  return role->second;
}
}  // namespace

const std::vector<Ref<Canvas>>& Canvas::inWorld() {
  std::erase_if(s_InWorld, [](auto& canvas) { return !canvas; });
  return s_InWorld;
}

bool Canvas::isOutermost() const { return !object().parent() || !object().parent()->above<Canvas>(); }

void Canvas::onCreated() {
  if (!isOutermost()) return;
  fillWindow();
  // A canvas in the world gets no pass, doesn't follow the window's size and isn't found by at(),
  // which looks only through s_Outermost.
  if (m_IsInWorld) return (void)s_InWorld.push_back(this);
  Screen::get().resized.add(this, [this] { fillWindow(); });
  s_Outermost.push_back(this);
  Pointer::listen();
  Passes::get().add(
      *this, [this] { return Passes::Interface + m_Order; },
      [this] {
        if (!isActive()) return;
        refresh();
        float unit = this->unit();
        Vector2 half = Vector2{float(Screen::get().width), float(Screen::get().height)} / (2 * unit);
        show(Projection::flat(-half, half));
      });
}

void Canvas::onEnabled() { Graphic::s_Changes++; }

void Canvas::fillWindow() {
  if (m_IsInWorld || !isOutermost()) return;
  Vector2 window{float(Screen::get().width), float(Screen::get().height)};
  // The smaller ratio wins, so that both least lengths fit. A window of 720 x 1600 gives
  // min(0.667, 0.833) = 0.667, and the canvas becomes 1080 x 2400 units.
  float unit = std::min(window.x / m_LeastSize.x, window.y / m_LeastSize.y);
  Rect& rect = *object().rect();
  rect.setPivot({0.5f, 0.5f});
  rect.setSize(window / unit);
  object().setLocalScale({unit, unit, unit});
  object().setLocalPosition(window / 2);
}

// True if other graphics are seen than before, or in another order.
bool Canvas::collect() {
  m_TreeChanges = Object::treeChanges();
  m_Changes = Graphic::s_Changes;
  auto former = std::exchange(m_Entries, {});
  m_Shades = {{-1}};
  collect(object(), 0, 0);
  std::stable_sort(m_Entries.begin(), m_Entries.end(), [](auto& a, auto& b) { return a.order < b.order; });
  // Only ids are compared, as graphics in the former list may be gone by now. A graphic that
  // merely came under another shade doesn't count here; its own refresh() notices the new alpha,
  // dullness or clip.
  return !std::equal(former.begin(), former.end(), m_Entries.begin(), m_Entries.end(),
                     [](auto& a, auto& b) { return a.id == b.id; });
}

void Canvas::collect(const Object& object, int shade, int order) {
  size_t first = m_Entries.size();
  const Mask* mask = nullptr;  // the mask on this object; it clips only what lies below the object
  for (auto& component : object.components()) {
    uint8_t roles = rolesOf(*component);
    if (!roles) continue;
    if (roles & OtherCanvas && component.get() != this) {
      // Takes back graphics already added from this object and returns before its children, so the
      // whole branch is left out.
      if (!component->enabled()) return m_Entries.resize(first);
      // An order of 0 means none of its own: the branch keeps the order handed down from above.
      if (int own = static_cast<Canvas&>(*component).m_Order) order = own;
    }
    if (!component->enabled()) continue;
    if (roles & Drawn) m_Entries.push_back({static_cast<Graphic*>(component.get()), component->id(), 0, 0});
    if (roles & Masking) mask = static_cast<Mask*>(component.get());
    if (roles & Veiling) {
      auto* group = dynamic_cast<Group*>(component.get());
      m_Shades.push_back({shade, dynamic_cast<Veil*>(component.get()), group});
      shade = int(m_Shades.size()) - 1;
    }
  }
  // Done after the loop, because a veil may come later among the components than the graphic it
  // affects. No child has been added yet, so this reaches only the object's own graphics.
  for (size_t i = first; i < m_Entries.size(); i++) {
    m_Entries[i].shade = shade;
    m_Entries[i].order = order;
  }
  // Comes after the object's own entries have their shade. With a group and a mask on one object,
  // its image gets the group's shade, while its children get the mask's, which lies below the
  // group's.
  if (mask) {
    m_Shades.push_back({shade, nullptr, nullptr, mask});
    shade = int(m_Shades.size()) - 1;
  }
  for (auto& child : object.children())
    if (child->isSwitchedOn()) collect(*child, shade, order);
}

void Canvas::followShades(const Matrix& sheet) {
  // One pass is enough, since a shade is always added after the one above it. A group of 0.5 below
  // one of 0.8 gives 0.4, or 0.5 if it ignores its parents; clipping is inherited even then.
  for (Shade& shade : m_Shades) {
    if (shade.above < 0) continue;
    const Shade& above = m_Shades[size_t(shade.above)];
    bool isFree = shade.group && shade.group->ignoresParents();
    shade.alpha = (isFree ? 1 : above.alpha) * (shade.veil ? shade.veil->opacity() : 1);
    shade.isDull = (!isFree && above.isDull) || (shade.veil && shade.veil->isDull());
    shade.clip = shade.mask ? above.clip & shade.mask->on(sheet) : above.clip;
  }
}

bool Canvas::refresh() {
  bool isChanged = false;
  if (m_TreeChanges != Object::treeChanges() || m_Changes != Graphic::s_Changes) isChanged = collect();
  Matrix sheet = object().world().inverse();
  followShades(sheet);
  // If drawing changes the glyph version, the second round passes the new one, which differs from
  // what the graphics noted, so all of them draw again. There is no third round.
  for (int round = 0; round < 2; round++) {
    int version = GlyphSheet::version();
    for (const Entry& entry : m_Entries) {
      const Shade& shade = m_Shades[size_t(entry.shade)];
      // This must not become a short-circuiting "or": the graphics after the first changed one
      // would then not be refreshed.
      isChanged |= entry.graphic->refresh(sheet, shade.alpha, shade.isDull, shade.clip, version);
    }
    if (version == GlyphSheet::version()) break;  // else characters have moved on their sheet: another round
  }
  if (isChanged) {
    m_Painting.clear();
    for (const Entry& entry : m_Entries) m_Painting.add(entry.graphic->m_Drawing);
  }
  return isChanged;
}

void Canvas::show(const Projection& projection) { m_Painting.show(projection); }

Graphic* Canvas::at(Vector2 pixel) {
  std::erase_if(s_Outermost, [](auto& canvas) { return !canvas; });
  std::vector<Canvas*> canvases;  // from front to back
  // Walking backwards puts the canvas created last in front, and the stable sort keeps that among
  // equal orders.
  for (auto canvas = s_Outermost.rbegin(); canvas != s_Outermost.rend(); ++canvas)
    if ((*canvas)->isActive()) canvases.push_back(*canvas);
  std::stable_sort(canvases.begin(), canvases.end(), [](auto* a, auto* b) { return a->m_Order > b->m_Order; });
  for (Canvas* canvas : canvases)
    if (Graphic* graphic = canvas->touchedAt(pixel)) return graphic;
  return nullptr;
}

Graphic* Canvas::touchedAt(Vector2 pixel) {
  // Collects again before the entries are used, so that their pointers and their sequence fit the
  // present tree.
  if (m_TreeChanges != Object::treeChanges() || m_Changes != Graphic::s_Changes) refresh();
  Vector2 onSheet = object().world().inverse().point(pixel).xy();
  for (auto entry = m_Entries.rbegin(); entry != m_Entries.rend(); ++entry) {
    Graphic& graphic = *entry->graphic;
    // An object scaled to zero has to be passed over before its matrix is inverted below.
    if (!graphic.isTarget() || graphic.object().scale().x == 0 || !stopsTouches(entry->shade)) continue;
    if (!m_Shades[size_t(entry->shade)].clip.contains(onSheet)) continue;
    if (graphic.contains(graphic.object().world().inverse().point(pixel).xy())) return &graphic;
  }
  return nullptr;
}

bool Canvas::stopsTouches(int shade) const {
  // Shade 0 is the root and has no group. A group that lets touches through is asked before it can
  // end the walk by ignoring its parents, so its own setting still counts.
  for (; shade > 0; shade = m_Shades[size_t(shade)].above) {
    const Group* group = m_Shades[size_t(shade)].group;
    if (group && !group->blocksTouches()) return false;
    if (group && group->ignoresParents()) return true;
  }
  return true;
}

}  // namespace engine
