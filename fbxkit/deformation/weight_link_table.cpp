#include "fbxkit/deformation/weight_link_table.h"

#include <cmath>

namespace fbxkit {

FbxWeightLinkTable::FbxWeightLinkTable(int sourceCount, int destinationCount) {
    sides[kSource].resize(sourceCount);
    sides[kDestination].resize(destinationCount);
}

bool FbxWeightLinkTable::AddLink(int source, int destination, double weight) {
    if (source < 0 || source >= GetCount(kSource)) return false;
    if (destination < 0 || destination >= GetCount(kDestination)) return false;
    const auto number = static_cast<std::int32_t>(records.size());
    records.push_back({{source, destination}, weight});
    sides[kSource][source].push_back(number);
    sides[kDestination][destination].push_back(number);
    return true;
}

FbxWeightLinkTable::Link FbxWeightLinkTable::GetLink(Side side, int point, int index) const {
    const auto number = LinksOf(side, point)[index];
    const Record& record = records[number];
    return {record.ends[side == kSource ? kDestination : kSource], record.weight};
}

double FbxWeightLinkTable::SumWeights(Side side, int point, bool absolute) const {
    double sum = 0;
    for (const std::int32_t number : LinksOf(side, point)) {
        const double weight = records[number].weight;
        sum += absolute ? std::fabs(weight) : weight;
    }
    return sum;
}

void FbxWeightLinkTable::Normalize(Side side, bool absolute) {
    for (int point = 0; point < GetCount(side); ++point) {
        const double sum = SumWeights(side, point, absolute);
        for (const std::int32_t number : LinksOf(side, point)) {
            double& weight = records[number].weight;
            weight = sum == 0 ? 0 : weight / sum;
            if (absolute) weight = std::fabs(weight);
        }
    }
}

}  // namespace fbxkit
