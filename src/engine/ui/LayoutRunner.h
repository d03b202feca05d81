#pragma once

#include <cstddef>
#include <vector>

namespace engine {

class AspectFitter;
class Graphic;
class LayoutElement;
class LayoutGroup;
class Object;
class Rect;

// Keeps the layout of a canvas up to date. An object is a "root" of the layout if it has a LayoutGroup or a
// ContentSizeFitter, and its parent has no LayoutGroup. A root is laid out again, with all groups in it, when anything
// has changed that its layout depends on. Each object with an AspectFitter is a root, too, whatever its parent is.
class LayoutRunner {
public:
    // Finds the roots. To be called when objects have come or gone.
    void Collect(Object& canvas);
    // Lays out the roots that have changed, and returns how many these were.
    int Run();

private:
    // An object in a root, or the root's own object. All but Place may be null.
    struct Part {
        Rect* Place;
        Graphic* Content;
        LayoutGroup* Group;
        LayoutElement* Element;
    };
    struct Root {
        Rect* Place;
        AspectFitter* Aspect;             // null for a root with a LayoutGroup or a ContentSizeFitter
        std::size_t FirstPart, PartsEnd;  // its parts lie in _parts, from the first to the one before PartsEnd
        std::size_t Key = 0;              // what KeyOf returned after the last layout
    };
    // Adds the roots among the object and all below it. `around` is the group that the object stands in, or null.
    void AddRoots(Object& object, const LayoutGroup* around);
    // Adds the object and all that its layout places.
    void AddParts(Object& object);
    // A number that changes whenever the root has to be laid out again.
    std::size_t KeyOf(const Root& root) const;

    std::vector<Root> _roots;
    std::vector<Root> _rootsBefore;  // of the Collect before, so that a root that is still there keeps its Key
    std::vector<Part> _parts;
};

}  // namespace engine
