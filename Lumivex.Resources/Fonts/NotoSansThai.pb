languages: "th_Thai"
