// What is made more often than it lies in the document.
#include <gtest/gtest.h>

#include "fbxkit/scene/node.h"
#include "tests/collada/collada_scene.h"

namespace fbxkit::test {
namespace {

std::string Repeat(int count, const std::string& text) {
    std::string all;
    for (int i = 0; i < count; ++i) {
        std::string one = text;
        for (std::size_t place; (place = one.find('%')) != std::string::npos;)
            one.replace(place, 1, std::to_string(i));
        all += one;
    }
    return all;
}

std::string Library(const std::string& kind, const std::string& content) {
    return "<library_" + kind + ">" + content + "</library_" + kind + ">";
}

std::string Geometry(const std::string& id, const std::string& source) {
    return "<geometry id='" + id + "'><mesh><vertices id='" + id + "v'><input semantic='POSITION' source='#" +
           source + "'/></vertices><triangles><input semantic='VERTEX' source='#" + id +
           "v'/><p>0 1 2</p></triangles></mesh></geometry>";
}

const std::string kPoints = "<controller><skin><source id='points'><float_array>" + Repeat(1000, "0 1 % ") +
                            "</float_array><technique_common><accessor count='1000' stride='3'/>"
                            "</technique_common></source></skin></controller>";
const std::string kGeometry = Library("geometries", Geometry("g", "points"));

std::string Deformer(const std::string& element, const std::string& inputs) {
    return Library("controllers", kPoints + "<controller id='c'><" + element +
                                      " source='#g'><source id='names'><IDREF_array>" + Repeat(5000, "g ") +
                                      "</IDREF_array></source><source id='numbers'><float_array>" +
                                      Repeat(5000, "0 ") + "</float_array></source>" + inputs + "</" +
                                      element + "></controller>");
}

const std::string kCount =
    "</float_array><technique_common><accessor count='2000'/></technique_common></source>";

struct Case {
    std::string content;  // as the user is told
    std::string document;
};

/// Nodes that all show one thing, each with another symbol for its material.
std::string ShowWithOwnSymbols(int count, const std::string& kind, const std::string& id) {
    return Library(
               "effects",
               "<effect id='e'><profile_COMMON><technique><phong/></technique></profile_COMMON></effect>") +
           Library("materials", "<material id='m'><instance_effect url='#e'/></material>") +
           ColladaScene::Scene(
               Repeat(count, "<node><instance_" + kind + " url='#" + id +
                                 "'><bind_material><technique_common><instance_material symbol='%' "
                                 "target='#m'/></technique_common></bind_material></instance_" +
                                 kind + "></node>"));
}

/// A geometry of three points with other primitives.
std::string SmallGeometry(const std::string& primitives) {
    return Library("geometries",
                   "<geometry id='g'><mesh><source id='few'><float_array>0 0 0 1 0 0 0 1 0</float_array>"
                   "<technique_common><accessor count='3' stride='3'/></technique_common></source>"
                   "<vertices id='v'><input semantic='POSITION' source='#few'/></vertices>" +
                       primitives + "</mesh></geometry>");
}

std::vector<Case> MakeCases() {
    const std::string showController = "<node id='shown'><instance_controller url='#c'/></node>";
    return {
        {"nodes",
         Library("nodes", "<node id='many'>" + Repeat(100, "<node/>") + "</node>") +
             ColladaScene::Scene("<node>" + Repeat(100, "<instance_node url='#many'/>") + "</node>")},
        {"copies of geometry",
         kGeometry + Library("controllers", kPoints + "<controller id='c'><skin source='#g'/></controller>") +
             ColladaScene::Scene(Repeat(100,
                                        "<node id='n%'><instance_controller url='#c'><skeleton>#n%"
                                        "</skeleton></instance_controller></node>"))},
        {"copies of geometry", SmallGeometry("<linestrips><input semantic='VERTEX' source='#v'/><p>" +
                                             Repeat(30'000, "0 1 ") + "</p></linestrips>") +
                                   ShowWithOwnSymbols(8, "geometry", "g")},
        {"copies of geometry",
         SmallGeometry("<polylist><input semantic='VERTEX' source='#v'/><vcount>3</vcount><p>" +
                       Repeat(100'000, "0 1 ") + "</p></polylist>") +
             ShowWithOwnSymbols(20, "geometry", "g")},
        {"points", Library("geometries", Repeat(100, Geometry("g%", "points"))) +
                       Library("controllers", kPoints) +
                       ColladaScene::Scene(Repeat(100, "<node><instance_geometry url='#g%'/></node>"))},
        {"skins", kGeometry + Deformer("skin", "<joints><input semantic='JOINT' source='#names'/></joints>") +
                      ColladaScene::Scene(showController)},
        {"skins", SmallGeometry("<triangles><input semantic='VERTEX' source='#v'/><p>0 1 2</p></triangles>") +
                      Deformer("skin", "<joints>" + Repeat(5000, "<input/>") + "</joints>") +
                      ColladaScene::Scene("<node id='shown'/>" +
                                          Repeat(20,
                                                 "<node><instance_controller url='#c'><skeleton>%</skeleton>"
                                                 "</instance_controller></node>"))},
        {"morphs", kGeometry +
                       Deformer("morph",
                                "<targets><input semantic='MORPH_TARGET' source='#names'/>"
                                "<input semantic='MORPH_WEIGHT' source='#numbers'/></targets>") +
                       ColladaScene::Scene(showController)},
        {"animations",
         Library("nodes", "<node id='n'><translate sid='translate'/></node>") +
             Library("animations",
                     "<animation><source id='i'><float_array>" + Repeat(2000, "% ") + kCount +
                         "<source id='o'><float_array>" + Repeat(2000, "1 ") + kCount +
                         "<sampler id='s'><input semantic='INPUT' source='#i'/><input semantic='OUTPUT' "
                         "source='#o'/></sampler><channel source='#s' target='n/translate.X'/></animation>") +
             ColladaScene::Scene("<node>" + Repeat(20, "<instance_node url='#n'/>") + "</node>")},
        {"materials",
         kGeometry + Library("controllers", kPoints) +
             Library("effects",
                     "<effect id='e'>" + Repeat(100, "<newparam sid='p%'/>") +
                         "<profile_COMMON><technique><phong/></technique></profile_COMMON></effect>") +
             Library("materials", Repeat(100,
                                         "<material id='m%'><instance_effect url='#e'><setparam ref='p%'/>"
                                         "</instance_effect></material>")) +
             ColladaScene::Scene("<node><instance_geometry url='#g'><bind_material><technique_common>" +
                                 Repeat(100, "<instance_material symbol='%' target='#m%'/>") +
                                 "</technique_common></bind_material></instance_geometry></node>")},
        {"lights", Library("lights", "<light id='l'><technique_common><ambient/></technique_common><extra>" +
                                         Repeat(1000, "more ") + "</extra></light>") +
                       ColladaScene::Scene("<node>" + Repeat(100, "<instance_light url='#l'/>") + "</node>")},
    };
}

TEST(ColladaUnfolding, IsCompleteUnlessTheLoadCantAffordIt) {
    for (const auto& [content, document] : MakeCases()) {
        SCOPED_TRACE(content);
        const ColladaScene whole(document);
        EXPECT_TRUE(whole.loaded.isRead);
        EXPECT_EQ(whole.loaded.importer->GetMissingContent(), "");

        const ColladaScene cut(document, "1.4.1", SpendReserve);
        EXPECT_TRUE(cut.loaded.isRead);
        EXPECT_EQ(cut.loaded.importer->GetMissingContent(),
                  "The scene is too large: " + content + " are missing");
        const FbxNode* const skinned = cut.Find<FbxNode>("shown");
        if (content == "skins") {
            EXPECT_FALSE(skinned->GetMesh()) << "it would stand anywhere";
        }
    }
}

}  // namespace
}  // namespace fbxkit::test
