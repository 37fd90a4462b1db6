#pragma once
namespace engine {

class Object;
struct Recipe;

// Adds an object with the components that the recipe describes, written as in a template.
Object& createDescribed(const Recipe& recipe, Object& parent);

}  // namespace engine
