#pragma once

namespace Model::Base {
class Project;
}

// A concert, built through the public classes of the model. Read it in this order:
//
//   Show           the project: universes, views, cameras
//   Venue          stage, drapes, trusses, band and screen
//   FixtureTypes   what each make of lamp is, with its channels
//   Rig            where they hang, and their patch
//   Desk, Looks    levels for them, recorded as snapshots
//   Artwork        gobos and laser frames
//   Paperwork      the style of the plan, a page and a report
//   Photographer   the thumbnails, for which the saved show is opened and played
namespace DemoShow {

// Both fill a new project.
void BuildEmptyStage(Model::Base::Project& project);
void BuildShow(Model::Base::Project& project);

}  // namespace DemoShow
