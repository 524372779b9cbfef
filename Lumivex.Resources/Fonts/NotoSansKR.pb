languages: "ko_Kore"
