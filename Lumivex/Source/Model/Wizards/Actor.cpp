/*
 * Connects the settings of an actor with its record, its model key and the building of its parts.
 * Each call for a part sets up its own ActorFigure, which adds the shapes to the builder, and the
 * normals, edges and tangents are finished afterwards.
 */
#include "Model/Wizards/Actor.h"

#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Wizards/ActorFigure.h"
#include "Model/Wizards/WizardRecord.h"

namespace Model::Wizards {

void Actor::Accept(Base::ProjectVisitor& visitor) {
    // The general visit of a wizard is made only when the visitor returns false for the actor.
    if (!visitor.VisitActor(*this))
        Wizard::Accept(visitor);
}

void Actor::VisitRecord(WizardRecord& record) {
    record.Visit(Height, U"Height");
    record.Visit(HairStyle, U"HairStyle");
    record.VisitByteFlag(Moustache.Edit(), U"Moustache");
    record.VisitByteFlag(Beard.Edit(), U"Beard");
    record.Visit(ArmsPose, U"ArmsPose");
    record.Visit(LegsPose, U"LegsPose");
    record.Visit(ShoeType, U"ShoeType");
    constexpr auto order = WizardRecord::ColorOrder::RedFirst;
    // Eyes and Lips are not in the record, as their materials are fixed.
    record.VisitMaterialOrColor(Hair, U"HairColor", {31, 19, 16}, order);
    record.VisitMaterialOrColor(Skin, U"SkinColor", {255, 233, 202}, order);
    record.VisitMaterialOrColor(Shirt, U"ShirtColor", {255, 255, 255}, order);
    record.VisitMaterialOrColor(Pants, U"PantsColor", {32, 32, 32}, order);
    record.VisitMaterialOrColor(Shoes, U"ShoeColor", {40, 40, 40}, order);
}

void Actor::AddToKey(Base::BodyModelKey& key) const {
    // These are the settings that ActorFigure reads; one that it comes to use has to be added
    // here. Materials do not alter the shapes.
    key.Add(Height, HairStyle, Moustache, Beard, ArmsPose, LegsPose, ShoeType);
}

void Actor::BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const {
    ActorFigure figure(*this, builder);
    // Parts are told apart by address, and whatever matches none above is built as shoes.
    if (&part == Hair.Get())
        figure.AddHair();
    else if (&part == Skin.Get())
        figure.AddSkin();
    else if (&part == Eyes.Get())
        figure.AddEyes();
    else if (&part == Lips.Get())
        figure.AddLips();
    else if (&part == Shirt.Get())
        figure.AddShirt();
    else if (&part == Pants.Get())
        figure.AddPants();
    else
        figure.AddShoes();
    // Those of the tubes have been scaled with the figure.
    for (auto& normal : builder.Model->Normals)
        normal.Normalize();
    builder.DetectEdges();
    builder.DropTangents();
}

}  // namespace Model::Wizards
