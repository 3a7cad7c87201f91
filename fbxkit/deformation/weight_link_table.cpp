#include "fbxkit/deformation/weight_link_table.h"

#include <cmath>

namespace fbxkit {

FbxWeightLinkTable::FbxWeightLinkTable(int sourceCount, int destinationCount) {
    sides[kSource].resize(static_cast<std::size_t>(sourceCount));
    sides[kDestination].resize(static_cast<std::size_t>(destinationCount));
}

bool FbxWeightLinkTable::AddLink(int source, int destination, double weight) {
    if (source < 0 || source >= GetCount(kSource)) return false;
    if (destination < 0 || destination >= GetCount(kDestination)) return false;
    const auto number = static_cast<std::int32_t>(records.size());
    records.push_back({{source, destination}, weight});
    sides[kSource][static_cast<std::size_t>(source)].push_back(number);
    sides[kDestination][static_cast<std::size_t>(destination)].push_back(number);
    return true;
}

FbxWeightLinkTable::Link FbxWeightLinkTable::GetLink(Side side, int point, int index) const {
    const auto number = LinksOf(side, point)[static_cast<std::size_t>(index)];
    const Record& record = records[static_cast<std::size_t>(number)];
    return {record.ends[side == kSource ? kDestination : kSource], record.weight};
}

double FbxWeightLinkTable::SumWeights(Side side, int point, bool absolute) const {
    double sum = 0;
    for (const std::int32_t number : LinksOf(side, point)) {
        const double weight = records[static_cast<std::size_t>(number)].weight;
        sum += absolute ? std::fabs(weight) : weight;
    }
    return sum;
}

void FbxWeightLinkTable::Normalize(Side side, bool absolute) {
    for (int point = 0; point < GetCount(side); ++point) {
        const double sum = SumWeights(side, point, absolute);
        for (const std::int32_t number : LinksOf(side, point)) {
            double& weight = records[static_cast<std::size_t>(number)].weight;
            weight = sum == 0 ? 0 : weight / sum;
            if (absolute) weight = std::fabs(weight);
        }
    }
}

}  // namespace fbxkit
