/*
 * Answers whether an object's present selection, highlight and mark flags pass a walk's filter;
 * All, like a value outside the enumeration, leaves the switch and accepts everything.
 */
#include "Model/Base/Objects/Selectable.h"

namespace Model::Base {

bool Selectable::Matches(VisitorFilter filter) const {
    switch (filter) {
        case VisitorFilter::Selected:
            return Selected;
        case VisitorFilter::NotSelected:
            return !Selected;
        case VisitorFilter::Highlighted:
            return Highlighted;
        case VisitorFilter::Marked:
            return Marked;
        case VisitorFilter::NotMarked:
            return !Marked;
        case VisitorFilter::All:
            break;
    }
    return true;
}

}  // namespace Model::Base
